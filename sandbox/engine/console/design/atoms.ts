/*
 * Serves the catalogue of actions to the editor and keeps each account's favourites. The catalogue
 * is passed in once and only read, while favourites live in the engine's state and refer to
 * actions by key. Tree and definitions are sent as JSON strings that are already translated into
 * the language of the request.
 */
import { Failure } from '../../base/failure'
import { stringifyTranslated, getRequestLanguage, t } from '../../base/language'
import type { ConsoleRequestGroup } from '../console-request-group'
import type { AtomCatalogue, AtomDefinition, AtomGroup } from './atom-catalogue'

/**
 * The title still has both languages here. Whoever sends the result has to translate it.
 */
const toPaletteAtom = ({ key, title, icon }: AtomDefinition) => ({ key, title, icon })
const toPaletteGroup = ({ atoms, ...group }: AtomGroup) => ({ ...group, atomics: atoms.map(toPaletteAtom) })

/**
 * The real server sends null for properties that a kind of action doesn't have, so the sandbox does the same.
 */
const NULL_DEFAULTS = { baseForm: null, advanced: null, exception: null, noAdvanced: null }

export const atomRequests =
  ({ groups, extensionGroups, atoms, commonFields, types }: AtomCatalogue): ConsoleRequestGroup =>
  ({ get, post }, { state: { favourites }, session }) => {
    // Reads the table on each call, so a handler sees favourites that were added or removed since
    // the last request.
    const ownFavourites = () => favourites.where(({ accountId }) => accountId === session().accountId)

    post('/api/robot/atom-new/tree', (_, request) =>
      stringifyTranslated(getRequestLanguage(request), {
        atomicTree: groups.map(toPaletteGroup),
        atomicTreeExtend: extensionGroups.map(toPaletteGroup),
        commonAdvancedParameter: commonFields,
        types: Object.fromEntries(types.map((type) => [type.key, type])),
      }),
    )
    // Repeated keys give one entry and unknown keys none, so the answer can be shorter than the
    // request. The nulls are spread first so that the action's own values replace them.
    post('/api/robot/atom-new/list', (args, request) =>
      [...new Set(args.textList('keys'))]
        .filter((key) => atoms.has(key))
        .map((atomKey) => ({
          atomKey,
          atomContent: stringifyTranslated(getRequestLanguage(request), {
            ...NULL_DEFAULTS,
            ...atoms.get(atomKey),
          }),
        })),
    )

    get('/api/robot/atomLike/list', (_, request) =>
      ownFavourites().flatMap(({ id, atomKey }) => {
        // A favourite may name an action that the catalogue doesn't contain. It is left out of the
        // list but stays stored.
        const atom = atoms.get(atomKey)
        return atom
          ? [{ ...toPaletteAtom(atom), title: atom.title[getRequestLanguage(request)], likeId: id }]
          : []
      }),
    )
    get('/api/robot/atomLike/create', (args) => {
      const atomKey = args.text('atomKey')
      if (!atoms.has(atomKey)) throw new Failure(t('没有这个原子能力', 'There is no such atom'))
      const { accountId, workspaceId } = session()
      // Adding a favourite again succeeds without a second row, so a client may repeat the
      // request.
      if (ownFavourites().some((favourite) => favourite.atomKey === atomKey)) return
      favourites.add({ accountId, workspaceId, atomKey })
    })
    get('/api/robot/atomLike/cancel', (args) => favourites.remove(args.text('likeId')))
  }
