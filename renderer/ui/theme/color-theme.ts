import { usePreferredDark } from '@vueuse/core'
import { computed, effectScope, readonly, ref, watchEffect, type ComputedRef, type Ref } from 'vue'

export type ColorTheme = 'light' | 'dark'
type ColorMode = ColorTheme | 'auto'

const STORAGE_KEY = 'color_mode'

interface ColorThemeState {
  /** What the user chose. */
  colorMode: Readonly<Ref<ColorMode>>
  /** What is shown: the choice, or the system's own theme when the choice is to follow it. */
  colorTheme: ComputedRef<ColorTheme>
  isDark: ComputedRef<boolean>
  setColorMode: (mode: ColorMode) => void
  /** Shows one theme whatever the user chose, until it is called without. */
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

/** The page's colour theme, one state for all who ask. */
export function useColorTheme(): ColorThemeState {
  // In a scope of its own, or it would end with the component that asks first.
  state ??= effectScope(true).run(createColorTheme)
  if (!state) throw new Error('The colour theme could not be set up.')
  return state
}
