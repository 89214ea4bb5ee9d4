/*
 * Describes the search form above the shared robots as data: a name field, two filters and the
 * sort order. The caller supplies the publishers and categories, whose names are displayed while
 * their ids become the values.
 */
import type { MarketCategory } from '@/api/console/market'
import type { TextKey } from '@/foundation/i18n/i18n'
import { RIcon, type NormalTableFormItem } from '@/ui'
import { h } from 'vue'

type Choice = Pick<MarketCategory, 'id' | 'name'>

/**
 * Typing in the select searches the displayed label, not the id. Clearing it is possible, unlike
 * in the sort field below, which doesn't ask for allowClear.
 */
const filterBy = (bind: string, placeholder: TextKey, options: Choice[]): NormalTableFormItem => ({
  componentType: 'select',
  bind,
  placeholder,
  options,
  labelKey: 'name',
  valueKey: 'id',
  showSearch: true,
  allowClear: true,
  optionFilterProp: 'label',
  style: { minWidth: '180px' },
})

export const createMarketSearchForm = (publishers: Choice[], categories: Choice[]): NormalTableFormItem[] => [
  {
    componentType: 'input',
    bind: 'appName',
    placeholder: 'market.enterApplicationName',
    prefix: h(RIcon, { name: 'search' }),
  },
  filterBy('creatorId', 'market.selectPublisher', publishers),
  filterBy('category', 'market.selectCategory', categories),
  {
    componentType: 'select',
    bind: 'sortKey',
    placeholder: 'market.selectSort',
    options: [
      { label: 'market.latestRelease', value: 'createTime' },
      { label: 'market.mostDownload', value: 'downloadNum' },
      { label: 'market.mostView', value: 'checkNum' },
    ],
  },
]
