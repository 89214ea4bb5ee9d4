import { onBeforeUnmount, onMounted, ref, type Ref } from 'vue'

/** The height of an element in pixels, followed for as long as the calling component is mounted. */
export function useElementHeight(element: Readonly<Ref<HTMLElement | null>>): Readonly<Ref<number>> {
  const height = ref(0)
  const measure = () => (height.value = element.value?.clientHeight ?? 0)
  const observer = new ResizeObserver(measure)
  onMounted(() => {
    measure()
    if (element.value) observer.observe(element.value)
  })
  onBeforeUnmount(() => observer.disconnect())
  return height
}
