import { cloneDeep, partition, uniq, uniqBy } from 'es-toolkit'
import { defineStore } from 'pinia'
import { shallowRef, watch } from 'vue'
import { atomNewList, getAtomsOfGroup, type AtomDefinition, type FormValue } from '@/api/console/atoms'
import { isComponentAtomKey, isSmartComponentKey } from '@/automation/flow/atom-keys'
import { applyExpressions, hasExpressions } from '@/automation/flow/dynamics'
import { loadExpressionInterpreter } from '@/automation/flow/expressions'
import { getAllParameters, type FlowNode, type SavedNode } from '@/automation/flow/flow-node'
import {
  toEditorNode,
  toSavedNode,
  toNodeWithoutDefinition,
  withParameterValues,
} from '@/automation/flow/node-forms'
import { language } from '@/foundation/i18n/i18n'
import { ignoreReportedFailure, reportFailure } from '@/foundation/page/failures'
import { useAtomMetaStore } from './atom-meta-store'
import {
  loadComponentDefinition,
  loadSmartDefinition,
  type ComponentContext,
  type AtomVersion,
} from './definition-requests'
import { useProcessStore } from './process-store'

const cacheKeyOf = ({ key, version }: AtomVersion) => (version ? `${key}***${version}` : key)

/**
 * Returns whether each version of an atom has its own definition. This is only the case for components and
 * smart components.
 */
const hasVersions = ({ key }: AtomVersion) => isComponentAtomKey(key) || isSmartComponentKey(key)

/** The definitions of the atoms that the open robot uses. */
export const useDefinitionStore = defineStore('atomDefinitions', () => {
  const process = useProcessStore()
  const meta = useAtomMetaStore()

  /**
   * All loaded definitions. Each definition is stored under its key and version. The last one for each key is
   * also stored under the key alone.
   */
  const nodeAbility = shallowRef<ReadonlyMap<string, AtomDefinition>>(new Map())
  let editorNodes = new WeakMap<SavedNode, { definition?: AtomDefinition; node: FlowNode }>()

  const definitionOf = (atom: AtomVersion) =>
    nodeAbility.value.get(cacheKeyOf(atom)) ?? nodeAbility.value.get(atom.key)

  function storeDefinitions(definitions: readonly AtomDefinition[]): void {
    const allDefinitions = new Map(nodeAbility.value)
    for (const definition of definitions) {
      allDefinitions.set(cacheKeyOf(definition), definition).set(definition.key, definition)
    }
    nodeAbility.value = allDefinitions
  }

  /**
   * Waits for requested definitions and stores them. Also waits for the parameters that all atoms have in
   * common and for the interpreter of expressions, because nodes can't be displayed without them.
   */
  async function storeRequested(request: Promise<AtomDefinition[]>): Promise<void> {
    const isStillOpen = process.createOpenCheck()
    const [definitions] = await Promise.all([request, meta.atomMeta.ensureLoaded()])
    if (hasExpressions([...meta.commonAdvancedParameter, ...definitions.flatMap(getAllParameters)])) {
      await loadExpressionInterpreter()
    }
    if (!isStillOpen()) return

    storeDefinitions(
      definitions.map(
        (definition) => (definition.version && nodeAbility.value.get(cacheKeyOf(definition))) || definition,
      ),
    )
  }

  async function loadVersion(atom: AtomVersion, context: ComponentContext): Promise<AtomDefinition[]> {
    const robotId = process.project.id
    const isSmart = isSmartComponentKey(atom.key)
    return [
      await (isSmart ? loadSmartDefinition(robotId, atom) : loadComponentDefinition(robotId, atom, context)),
    ]
  }

  /**
   * Loads all definitions that are still missing. Rejects if the request for ordinary atoms fails. If a
   * component can't be loaded, for instance because it was deleted, its nodes are displayed as unknown atoms.
   */
  async function ensureDefinitions(
    atoms: readonly AtomVersion[],
    context: ComponentContext = 'get',
  ): Promise<void> {
    const [versioned, plain] = partition(atoms, hasVersions)
    const keys = uniq(plain.map(({ key }) => key)).filter((key) => !nodeAbility.value.has(key))
    await Promise.all([
      keys.length > 0 && storeRequested(atomNewList(keys)),
      ...uniqBy(versioned, cacheKeyOf)
        .filter((atom) => !nodeAbility.value.has(cacheKeyOf(atom)))
        .map((atom) => storeRequested(loadVersion(atom, context)).catch(reportFailure)),
    ])
  }

  /**
   * Loads the definition of one atom if `single` is true. Otherwise loads the definitions of all atoms in the
   * group `key`.
   */
  const gainLastNodeAbility = (key: string, single = false) =>
    single ? ensureDefinitions([{ key }]) : storeRequested(getAtomsOfGroup(key))

  /**
   * Replaces loaded definitions. This is needed after the user has edited a smart component, because its
   * version number stays the same.
   */
  function replaceDefinitions(definitions: readonly AtomDefinition[]): void {
    const allDefinitions = new Map(nodeAbility.value)
    for (const definition of definitions) allDefinitions.set(cacheKeyOf(definition), definition)
    nodeAbility.value = allDefinitions
  }

  /**
   * Loads the atom definitions again after the user has changed the language. Components are left out,
   * because they aren't translated.
   */
  async function reloadInNewLanguage(): Promise<void> {
    const isStillOpen = process.createOpenCheck()
    const requestedLanguage = language.value
    const keys = uniq([...nodeAbility.value.values()].map(({ key }) => key)).filter(
      (key) => !hasVersions({ key }),
    )
    const [definitions] = await Promise.all([
      keys.length > 0 ? atomNewList(keys) : [],
      meta.atomMeta.execute(),
      meta.favorite.execute(),
    ])
    if (isStillOpen() && language.value === requestedLanguage) storeDefinitions(definitions)
  }

  // If the definitions can't be loaded, the rows keep the previous language. The user has already seen an
  // error message.
  const listen = () => watch(language, () => void reloadInNewLanguage().catch(ignoreReportedFailure))

  /**
   * Combines a saved node with its atom definition. This is done only when the node is needed for the first
   * time, so that long flows open quickly.
   */
  function editorNodeOf(saved: SavedNode): FlowNode {
    const definition = definitionOf(saved)
    const cached = editorNodes.get(saved)
    if (cached && cached.definition === definition) return cached.node

    const node = definition
      ? applyExpressions(toEditorNode(saved, definition, meta.commonAdvancedParameter))
      : toNodeWithoutDefinition(saved)
    editorNodes.set(saved, { definition, node })
    return node
  }

  /**
   * Sets parameters of a node. Returns the same object if the node already has these values, or has no such
   * parameters.
   */
  function withFormValues(saved: SavedNode, values: Record<string, FormValue | undefined>): SavedNode {
    const node = editorNodeOf(saved)
    const changed = withParameterValues(node, cloneDeep(values))
    return changed === node ? saved : toSavedNode(applyExpressions(changed))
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
