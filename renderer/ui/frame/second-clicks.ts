/** The kit's own crosses: they take out a choice of a select, a tag or a file. */
const CROSSES = '.ant-select-selection-item-remove, .ant-tag-close-icon, .ant-upload-list-item-actions'

// The second click of a double click would take out the neighbour, too, which has moved there. A third one is meant.
addEventListener(
  'click',
  (event) => {
    const isOnCross = event.target instanceof Element && event.target.closest(CROSSES)
    if (isOnCross && event.detail === 2) event.stopPropagation()
  },
  { capture: true },
)
