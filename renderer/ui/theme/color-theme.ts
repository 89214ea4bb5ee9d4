import { usePreferredDark } from '@vueuse/core'
import { computed, effectScope, readonly, ref, watchEffect, type ComputedRef, type Ref } from 'vue'

export type ColorTheme = 'light' | 'dark'
type ColorMode = ColorTheme | 'auto'

const STORAGE_KEY = 'color_mode'

interface ColorThemeState {
  /** The theme that the user has chosen, or `auto` to follow the operating system. */
  colorMode: Readonly<Ref<ColorMode>>
  /**
   * The theme that is displayed. If the user has chosen `auto`, this is the theme of the operating system.
   */
  colorTheme: ComputedRef<ColorTheme>
  isDark: ComputedRef<boolean>
  setColorMode: (mode: ColorMode) => void
  /**
   * Displays this theme instead of the one that the user has chosen. Without an argument, the user's choice
   * applies again.
   */
  fixColorTheme: (theme?: ColorTheme) => void
}

function storedMode(): ColorMode {
  const stored = localStorage.getItem(STORAGE_KEY)
  return stored === 'dark' || stored === 'auto' ? stored : 'light'
}

function createColorTheme(): ColorThemeState {
  const systemIsDark = usePreferredDark()
  const colorMode = ref(storedMode())
  const fixedTheme = ref<ColorTheme>()
  const isDark = computed(() => {
    const mode = fixedTheme.value ?? colorMode.value
    return mode === 'dark' || (mode === 'auto' && systemIsDark.value)
  })
  watchEffect(() => document.documentElement.classList.toggle('dark', isDark.value), { flush: 'sync' })

  return {
    colorMode: readonly(colorMode),
    colorTheme: computed(() => (isDark.value ? 'dark' : 'light')),
    isDark,
    setColorMode(mode) {
      colorMode.value = mode
      localStorage.setItem(STORAGE_KEY, mode)
    },
    fixColorTheme(theme) {
      fixedTheme.value = theme
    },
  }
}

let state: ColorThemeState | undefined

/** Returns the colour theme of the page. All callers share the same state. */
export function useColorTheme(): ColorThemeState {
  // Create the shared state in an effect scope of its own. Otherwise, it would stop working when the first
  // component that uses it is unmounted.
  state ??= effectScope(true).run(createColorTheme)
  if (!state) throw new Error('The colour theme could not be set up.')
  return state
}
