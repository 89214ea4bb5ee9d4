// Ignores the second click of a double click on the remove button of an option, a tag or a file. After the
// first click, the next option moves under the pointer, and would be removed by mistake. A third click counts
// again, because the user then clearly wants to remove several.

const REMOVE_BUTTONS = '.ant-select-selection-item-remove, .ant-tag-close-icon, .ant-upload-list-item-actions'

addEventListener(
  'click',
  (event) => {
    const isOnRemoveButton = event.target instanceof Element && event.target.closest(REMOVE_BUTTONS)
    if (isOnRemoveButton && event.detail === 2) event.stopPropagation()
  },
  { capture: true },
)
