// Makes a double click on a remove button remove only one selected option, tag or file, whereas Ant Design
// Vue also removes the next one, which moves under the pointer after the first click. A third click counts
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
