import { defineStore } from 'pinia'
import { createLibrary } from '../library'

/** The images that the open robot looks for on the screen. */
export const useCvStore = defineStore('cv', () => createLibrary('cv'))
