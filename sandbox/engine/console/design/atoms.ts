import { Failure } from '../../base/failure'
import { jsonInLanguage, languageOf, t } from '../../base/language'
import type { ConsoleFamily } from '../family'
import type { AtomCatalogue, AtomDefinition, AtomGroup } from './atom-catalogue'

const leafOf = ({ key, title, icon }: AtomDefinition) => ({ key, title, icon })
const branchOf = ({ atoms, ...group }: AtomGroup) => ({ ...group, atomics: atoms.map(leafOf) })

/** The console sends null for what a definition doesn't have. */
const UNSET = { baseForm: null, advanced: null, exception: null, noAdvanced: null }

export const atomRequests =
  ({ groups, extensionGroups, atoms, commonFields, types }: AtomCatalogue): ConsoleFamily =>
  ({ get, post }, { state: { favourites }, session }) => {
    const ownFavourites = () => favourites.where(({ accountId }) => accountId === session().accountId)

    post('/api/robot/atom-new/tree', (_, request) =>
      jsonInLanguage(languageOf(request), {
        atomicTree: groups.map(branchOf),
        atomicTreeExtend: extensionGroups.map(branchOf),
        commonAdvancedParameter: commonFields,
        types: Object.fromEntries(types.map((type) => [type.key, type])),
      }),
    )
    post('/api/robot/atom-new/list', (args, request) =>
      [...new Set(args.textList('keys'))]
        .filter((key) => atoms.has(key))
        .map((atomKey) => ({
          atomKey,
          atomContent: jsonInLanguage(languageOf(request), { ...UNSET, ...atoms.get(atomKey) }),
        })),
    )

    get('/api/robot/atomLike/list', (_, request) =>
      ownFavourites().flatMap(({ id, atomKey }) => {
        const atom = atoms.get(atomKey)
        return atom ? [{ ...leafOf(atom), title: atom.title[languageOf(request)], likeId: id }] : []
      }),
    )
    get('/api/robot/atomLike/create', (args) => {
      const atomKey = args.text('atomKey')
      if (!atoms.has(atomKey)) throw new Failure(t('没有这个原子能力', 'There is no such atom'))
      const { accountId, workspaceId } = session()
      if (ownFavourites().some((favourite) => favourite.atomKey === atomKey)) return
      favourites.add({ accountId, workspaceId, atomKey })
    })
    get('/api/robot/atomLike/cancel', (args) => favourites.remove(args.text('likeId')))
  }
