/**
 * Python code of one robot; parameters refer to it by its row id.
 */
export interface PythonModule {
  robotId: string
  name: string
  content: string
}
