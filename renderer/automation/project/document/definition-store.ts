import { cloneDeep, partition, uniq, uniqBy } from 'es-toolkit'
import { defineStore } from 'pinia'
import { shallowRef, watch } from 'vue'
import {
  atomNewList,
  getActionDefinitionsOfGroup,
  type AtomDefinition,
  type FormValue,
} from '@/api/console/atoms'
import { isComponentAtomKey, isSmartComponentKey } from '@/automation/flow/atom-keys'
import { evaluateParameterExpressions, hasExpressions } from '@/automation/flow/dynamics'
import { loadExpressionInterpreter } from '@/automation/flow/expressions'
import { getAllParameters, type FlowNode, type SavedNode } from '@/automation/flow/flow-node'
import {
  toEditorNode,
  toSavedNode,
  createNodeForMissingDefinition,
  withParameterValues,
} from '@/automation/flow/node-forms'
import { language } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported, reportFailure } from '@/foundation/page/failures'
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
 * Whether each version of an action has its own definition. This is only the case for reusable components and
 * for smart components, whose code a language model writes.
 */
const hasVersions = ({ key }: AtomVersion) => isComponentAtomKey(key) || isSmartComponentKey(key)

/**
 * The definitions of all actions in the open robot. A definition describes the parameters of one kind of
 * action.
 */
export const useDefinitionStore = defineStore('atomDefinitions', () => {
  const process = useProcessStore()
  const meta = useAtomMetaStore()

  /**
   * All loaded action definitions. Each definition is stored under its key and version, and also under its
   * key alone. If several versions are loaded, the key alone stands for the last of them.
   */
  const nodeAbility = shallowRef<ReadonlyMap<string, AtomDefinition>>(new Map())
  let editorNodes = new WeakMap<SavedNode, { definition?: AtomDefinition; node: FlowNode }>()

  const definitionOf = (atom: AtomVersion) =>
    nodeAbility.value.get(cacheKeyOf(atom)) ??
    (hasVersions(atom) ? undefined : nodeAbility.value.get(atom.key))

  function storeDefinitions(definitions: readonly AtomDefinition[]): void {
    const allDefinitions = new Map(nodeAbility.value)
    for (const definition of definitions) {
      allDefinitions.set(cacheKeyOf(definition), definition).set(definition.key, definition)
    }
    nodeAbility.value = allDefinitions
  }

  /**
   * Waits for requested action definitions and stores them. Also loads the parameters that all actions have
   * in common and the interpreter for expressions, because actions can't be displayed without them.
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
   * Loads the definitions of the given actions, unless they are already loaded. Rejects if the definitions of
   * ordinary actions can't be loaded. If a reusable component can't be loaded, for instance because it was
   * deleted, the editor displays an error in the actions that use it.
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
   * If `single` is true, loads the definition of the action `key`. Otherwise, `key` is a group in the
   * palette, and the definitions of all actions in this group are loaded.
   */
  const gainLastNodeAbility = (key: string, single = false) =>
    single ? ensureDefinitions([{ key }]) : storeRequested(getActionDefinitionsOfGroup(key))

  /**
   * Replaces action definitions that are already loaded. Needed after the user has edited a smart component,
   * whose code a language model writes: the version number stays the same, so the new definition would not be
   * loaded otherwise.
   */
  function replaceDefinitions(definitions: readonly AtomDefinition[]): void {
    const allDefinitions = new Map(nodeAbility.value)
    for (const definition of definitions) allDefinitions.set(cacheKeyOf(definition), definition)
    nodeAbility.value = allDefinitions
  }

  /**
   * Loads the action definitions again after the user has changed the language, because they contain
   * translated texts. Reusable components and smart components aren't translated.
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

  // If the definitions can't be loaded, the actions keep their texts in the previous language. The user has
  // already seen an error message.
  const listen = () => watch(language, () => void reloadInNewLanguage().catch(rethrowUnlessReported))

  /**
   * Combines a saved action with its definition, so that the editor can display it. The result is created
   * only when it is needed for the first time, so that long flows open quickly.
   */
  function editorNodeOf(saved: SavedNode): FlowNode {
    const definition = definitionOf(saved)
    const cached = editorNodes.get(saved)
    if (cached && cached.definition === definition) return cached.node

    const node = definition
      ? evaluateParameterExpressions(toEditorNode(saved, definition, meta.commonAdvancedParameter))
      : createNodeForMissingDefinition(saved)
    editorNodes.set(saved, { definition, node })
    return node
  }

  /**
   * Returns the saved action with new values for some of its parameters. If no value changes, returns the
   * same object.
   */
  function withFormValues(saved: SavedNode, values: Record<string, FormValue | undefined>): SavedNode {
    const node = editorNodeOf(saved)
    const changed = withParameterValues(node, cloneDeep(values))
    return changed === node ? saved : toSavedNode(evaluateParameterExpressions(changed))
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
