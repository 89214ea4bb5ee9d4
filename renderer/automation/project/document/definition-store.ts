import { cloneDeep, partition, uniq, uniqBy } from 'es-toolkit'
import { defineStore } from 'pinia'
import { shallowRef, watch } from 'vue'
import { atomNewList, getListByParentKey, type AtomDefinition, type FormValue } from '@/api/console/atoms'
import { isComponentAtomKey, isSmartComponentKey } from '@/automation/flow/atom-keys'
import { applyDynamics, hasDynamics } from '@/automation/flow/dynamics'
import { loadExpressions } from '@/automation/flow/expressions'
import { allParameters, type FlowNode, type SavedNode } from '@/automation/flow/flow-node'
import { toEditorNode, toSavedNode, toUnknownNode, withValues } from '@/automation/flow/node-forms'
import { language } from '@/foundation/i18n/i18n'
import { ignoreTold, reportFailure } from '@/foundation/page/failures'
import { useAtomMetaStore } from './atom-meta-store'
import {
  loadComponentDefinition,
  loadSmartDefinition,
  type ComponentContext,
  type WantedAtom,
} from './definition-requests'
import { useProcessStore } from './process-store'

const nameOf = ({ key, version }: WantedAtom) => (version ? `${key}***${version}` : key)

/** Of components, each version has a definition of its own. Other atoms only have their newest one. */
const hasVersions = ({ key }: WantedAtom) => isComponentAtomKey(key) || isSmartComponentKey(key)

/** The definitions of the atoms that the open robot uses. */
export const useDefinitionStore = defineStore('atomDefinitions', () => {
  const process = useProcessStore()
  const meta = useAtomMetaStore()

  /** Each under its key and version, and the last one of a key under the key alone. */
  const nodeAbility = shallowRef<ReadonlyMap<string, AtomDefinition>>(new Map())
  let editorNodes = new WeakMap<SavedNode, { definition?: AtomDefinition; node: FlowNode }>()

  const definitionOf = (atom: WantedAtom) =>
    nodeAbility.value.get(nameOf(atom)) ?? nodeAbility.value.get(atom.key)

  function remember(definitions: readonly AtomDefinition[]): void {
    const known = new Map(nodeAbility.value)
    for (const definition of definitions) {
      known.set(nameOf(definition), definition).set(definition.key, definition)
    }
    nodeAbility.value = known
  }

  /** A definition is of no use without the common parameters and the means to evaluate its expressions. */
  async function take(answer: Promise<AtomDefinition[]>): Promise<void> {
    const isStillOpen = process.stillOpen()
    const [definitions] = await Promise.all([answer, meta.atomMeta.ensure()])
    if (hasDynamics([...meta.commonAdvancedParameter, ...definitions.flatMap(allParameters)])) {
      await loadExpressions()
    }
    if (!isStillOpen()) return

    remember(
      definitions.map(
        (definition) => (definition.version && nodeAbility.value.get(nameOf(definition))) || definition,
      ),
    )
  }

  async function fetchVersion(atom: WantedAtom, context: ComponentContext): Promise<AtomDefinition[]> {
    const robotId = process.project.id
    const isSmart = isSmartComponentKey(atom.key)
    return [
      await (isSmart ? loadSmartDefinition(robotId, atom) : loadComponentDefinition(robotId, atom, context)),
    ]
  }

  /**
   * Fetches those that are missing, and rejects when the atoms' request fails. A component that can't be had,
   * perhaps because it was deleted, only stays unknown.
   */
  async function ensureDefinitions(
    atoms: readonly WantedAtom[],
    context: ComponentContext = 'get',
  ): Promise<void> {
    const [versioned, plain] = partition(atoms, hasVersions)
    const keys = uniq(plain.map(({ key }) => key)).filter((key) => !nodeAbility.value.has(key))
    await Promise.all([
      keys.length > 0 && take(atomNewList(keys)),
      ...uniqBy(versioned, nameOf)
        .filter((atom) => !nodeAbility.value.has(nameOf(atom)))
        .map((atom) => take(fetchVersion(atom, context)).catch(reportFailure)),
    ])
  }

  /** Fetches the definition of one atom, or those of a whole group. */
  const gainLastNodeAbility = (key: string, single = false) =>
    single ? ensureDefinitions([{ key }]) : take(getListByParentKey(key))

  /** The versions of a smart component can be edited, and keep their numbers. */
  function replaceDefinitions(definitions: readonly AtomDefinition[]): void {
    const known = new Map(nodeAbility.value)
    for (const definition of definitions) known.set(nameOf(definition), definition)
    nodeAbility.value = known
  }

  /** The service words its atoms in the language of the page; components speak as their authors do. */
  async function translate(): Promise<void> {
    const isStillOpen = process.stillOpen()
    const asked = language.value
    const keys = uniq([...nodeAbility.value.values()].map(({ key }) => key)).filter(
      (key) => !hasVersions({ key }),
    )
    const [definitions] = await Promise.all([
      keys.length > 0 ? atomNewList(keys) : [],
      meta.atomMeta.execute(),
      meta.favorite.execute(),
    ])
    if (isStillOpen() && language.value === asked) remember(definitions)
  }

  // After a failure, which has been shown, the rows stay as they are.
  const listen = () => watch(language, () => void translate().catch(ignoreTold))

  /** Made when a node is first looked at, so that a long flow opens like a short one. */
  function editorNodeOf(saved: SavedNode): FlowNode {
    const definition = definitionOf(saved)
    const made = editorNodes.get(saved)
    if (made && made.definition === definition) return made.node

    const node = definition
      ? applyDynamics(toEditorNode(saved, definition, meta.commonAdvancedParameter))
      : toUnknownNode(saved)
    editorNodes.set(saved, { definition, node })
    return node
  }

  /** The very same node when it has these values already, or no such parameters. */
  function withFormValues(saved: SavedNode, values: Record<string, FormValue | undefined>): SavedNode {
    const node = editorNodeOf(saved)
    const changed = withValues(node, cloneDeep(values))
    return changed === node ? saved : toSavedNode(applyDynamics(changed))
  }

  function reset(): void {
    nodeAbility.value = new Map()
    editorNodes = new WeakMap()
  }

  return {
    definitionOf,
    ensureDefinitions,
    gainLastNodeAbility,
    replaceDefinitions,
    editorNodeOf,
    withFormValues,
    listen,
    reset,
  }
})
