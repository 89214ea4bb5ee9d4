import { defineStore } from 'pinia'
import { createElementLibrary } from '../element-library'

/** The images that the open robot looks for on the screen. */
export const useCvStore = defineStore('cv', () => createElementLibrary('cv'))
