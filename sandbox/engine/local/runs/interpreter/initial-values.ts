/*
 * Turns the declarations of variables and parameters into the values they start with, and picks
 * the output parameters from a flow's variables. Values are stored one by one in list order, so an
 * expression can use earlier entries of the list but not later ones. The first failure stops the
 * rest.
 */
import { Failure } from '../../../base/failure'
import type { Row } from '../../../base/table'
import type { GlobalVariable } from '../../../state/rows/global-variable'
import { INPUT, OUTPUT, type Parameter } from '../../../state/rows/parameter'
import { evaluateParameter, type Scope, parseStoredValue } from './evaluate'
import type { Inputs } from './step'
import { StepFailure } from './step-failure'
import { asText, convertToType } from './values'

/**
 * Calculates the initial value of a variable or parameter. If this fails, the error message contains the name
 * of the variable, because the error belongs to no line of the flow.
 */
async function firstValue(scope: Scope, declared: GlobalVariable | Parameter, given?: unknown) {
  const { varName, varType, varValue } = declared
  try {
    const value = convertToType(
      varType,
      given ?? (await evaluateParameter(scope, parseStoredValue(varValue))),
    )
    if (varType === 'Password') scope.host.secrets.add(asText(value))
    return value
  } catch (error) {
    throw new Failure(`${varName}: ${StepFailure.at({}, error, scope.host.language).message}`)
  }
}

export async function initializeGlobals(scope: Scope, globals: GlobalVariable[]): Promise<void> {
  for (const global of globals) scope.variables.globals.set(global.varName, await firstValue(scope, global))
}

export async function initializeParameters(
  scope: Scope,
  parameters: Row<Parameter>[],
  inputs: Inputs,
): Promise<void> {
  for (const parameter of parameters) {
    const { id, varName, varDirection } = parameter
    // The id wins if the inputs contain both the id and the name. Output parameters ignore inputs
    // and start with their stored value.
    const key = [id, varName].find((name) => varDirection === INPUT && inputs.has(name))
    // A given null becomes an empty text. Otherwise `firstValue` would treat it as missing and
    // evaluate the stored value.
    const given = key && (inputs.get(key) ?? '')
    scope.variables.locals.set(varName, await firstValue(scope, parameter, given))
  }
}

export function getOutputValues(
  parameters: Parameter[],
  variableValues: Map<string, unknown>,
): Record<string, unknown> {
  const outputs = parameters.filter(({ varDirection }) => varDirection === OUTPUT)
  // Null keeps the name of an unset output in JSON, which would drop undefined.
  return Object.fromEntries(outputs.map(({ varName }) => [varName, variableValues.get(varName) ?? null]))
}
