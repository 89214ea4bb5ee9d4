import { useResizeObserver } from '@vueuse/core'
import {
  camelize,
  cloneVNode,
  computed,
  defineComponent,
  Fragment,
  h,
  isVNode,
  ref,
  shallowRef,
  type PropType,
  type Ref,
  type VNode,
  type VNodeArrayChildren,
} from 'vue'
import { useColorTheme } from '../theme/color-theme'
import {
  getBarPosition,
  createBarsBetweenPanels,
  collapse,
  calculateSizesAfterDrag,
  findMovingBarIndex,
  calculatePanelSizes,
  type Bar,
  type PanelOptions,
  type Side,
} from './sizes'
import SplitBar from './SplitBar.vue'
import SplitterPanel from './SplitterPanel.vue'

interface Child {
  /** Identifies the panel. The id stays the same when other panels are added or removed. */
  id: string
  node: VNode
  options: PanelOptions
}

interface Drag {
  /**
   * The bars and the panel sizes at the start of the drag. While the user drags, new sizes are always
   * calculated from these values.
   */
  bars: Bar[]
  startSizes: number[]
  index: number
  /**
   * Whether it is already known which bar moves. This depends on the direction in which the user drags first.
   */
  confirmed: boolean
  sizes: number[]
}

function optionsOf(node: VNode): PanelOptions {
  const options = Object.fromEntries(
    Object.entries(node.props ?? {}).map(([key, value]) => [camelize(key), value]),
  )
  return { ...options, collapsible: options.collapsible === '' || options.collapsible }
}

function panelsIn(nodes: VNodeArrayChildren, parent = ''): Child[] {
  return nodes.flatMap((node, index) => {
    if (!isVNode(node)) return []
    const id = `${parent}/${node.key === null ? index : `key:${String(node.key)}`}`
    if (node.type === Fragment && Array.isArray(node.children)) return panelsIn(node.children, id)
    return node.type === SplitterPanel ? [{ id, node, options: optionsOf(node) }] : []
  })
}

/**
 * Returns the height of the element if the panels are on top of each other, and its width if they are side by
 * side. While the element is hidden, returns the last height or width.
 */
function useLength(element: Ref<HTMLElement | undefined>, vertical: () => boolean): Ref<number> {
  const width = ref(0)
  const height = ref(0)
  useResizeObserver(element, (entries) => {
    for (const { contentRect } of entries) {
      width.value = contentRect.width || width.value
      height.value = contentRect.height || height.value
    }
  })
  return computed(() => (vertical() ? height.value : width.value))
}

const SplitterRoot = /* @__PURE__ */ defineComponent({
  name: 'Splitter',
  props: {
    layout: { type: String as PropType<'horizontal' | 'vertical'>, default: 'horizontal' },
    /**
     * If true, a drag moves only a preview line, and the panels are resized when the user releases the mouse
     * button.
     */
    lazy: Boolean,
    prefixCls: { type: String, default: 'splitter' },
  },
  emits: {
    resizeStart: (_sizes: number[]) => true,
    resize: (_sizes: number[]) => true,
    resizeEnd: (_sizes: number[]) => true,
  },
  setup(props, { emit, slots }) {
    const root = shallowRef<HTMLElement>()
    const length = useLength(root, () => props.layout === 'vertical')
    const { isDark } = useColorTheme()
    const keptSizes = shallowRef(new Map<string, number>())
    const sizesBeforeCollapse = new Map<number, number>()
    const drag = shallowRef<Drag>()

    // The panels come from a slot, which can only be read while rendering. So everything that depends on the
    // panels is calculated inside the render function.
    return () => {
      const vertical = props.layout === 'vertical'
      const children = panelsIn(slots.default?.() ?? [])
      const panels = calculatePanelSizes(
        children.map(({ id, options }) => ({ ...options, userSize: keptSizes.value.get(id) })),
        length.value,
      )
      const sizes = panels.map(({ size }) => size)
      const bars = createBarsBetweenPanels(panels)

      function resize(newSizes: number[]): void {
        keptSizes.value = new Map(children.map(({ id }, index) => [id, newSizes[index] ?? 0]))
        emit('resize', newSizes)
      }

      function startDrag(index: number): void {
        drag.value = { bars, startSizes: sizes, index, confirmed: false, sizes }
        emit('resizeStart', sizes)
      }

      function moveDrag(_index: number, x: number, y: number): void {
        if (!drag.value) return
        const { bars, startSizes, confirmed } = drag.value
        const offset = vertical ? y : x
        const index = confirmed ? drag.value.index : findMovingBarIndex(drag.value.index, offset, bars)
        const bar = bars[index]
        if (!bar) return
        const newSizes = startSizes.toSpliced(index, 2, ...calculateSizesAfterDrag(bar, offset))
        drag.value = { bars, startSizes, index, confirmed: confirmed || offset !== 0, sizes: newSizes }
        resize(newSizes)
      }

      function endDrag(): void {
        if (!drag.value) return
        emit('resizeEnd', drag.value.sizes)
        drag.value = undefined
      }

      function toggle(index: number, side: Side): void {
        const bar = bars[index]
        if (!bar) return
        const newSizes = sizes.toSpliced(index, 2, ...collapse(bar, side, sizesBeforeCollapse.get(index)))
        if (bar.before.size > 0 && bar.after.size > 0) {
          sizesBeforeCollapse.set(index, side === 'start' ? bar.before.size : bar.after.size)
        }
        resize(newSizes)
        emit('resizeEnd', newSizes)
      }

      const panelsAndBars = children.flatMap(({ id, node, options }, index) => {
        const panel = cloneVNode(node, {
          key: id,
          prefixCls: props.prefixCls,
          size: length.value ? sizes[index] : (options.size ?? options.defaultSize),
        })
        const bar = bars[index]
        if (!bar) return [panel]
        return [
          panel,
          h(SplitBar, {
            key: `bar:${id}`,
            index,
            active: drag.value?.index === index,
            prefixCls: props.prefixCls,
            state: bar,
            position: getBarPosition(bar, length.value),
            vertical,
            lazy: props.lazy,
            length: length.value,
            onOffsetStart: startDrag,
            onOffsetUpdate: moveDrag,
            onOffsetEnd: endDrag,
            onCollapse: toggle,
          }),
        ]
      })
      // An invisible element that covers the page during a drag. Without it, the mouse pointer would change
      // its shape, and an iframe in a panel would catch the mouse events.
      const mask = h('div', {
        'aria-hidden': true,
        class: [
          `${props.prefixCls}-mask ${props.prefixCls}-mask-${props.layout}`,
          'fixed inset-0 z-10',
          vertical ? 'cursor-row-resize' : 'cursor-col-resize',
        ],
      })

      return h(
        'div',
        {
          ref: root,
          class: [
            `${props.prefixCls} ${props.prefixCls}-${props.layout}`,
            'flex size-full',
            { dark: isDark.value, 'flex-col': vertical },
          ],
        },
        [...panelsAndBars, drag.value && mask],
      )
    }
  },
})

export const Splitter = /* @__PURE__ */ Object.assign(SplitterRoot, { Panel: SplitterPanel })
