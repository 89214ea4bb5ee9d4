import { defineStore } from 'pinia'
import { createLibrary } from '../library'

/** The images of the open robot. */
export const useCvStore = defineStore('cv', () => createLibrary('cv'))
