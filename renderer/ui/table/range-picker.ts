export { RangePicker as default } from 'ant-design-vue'
