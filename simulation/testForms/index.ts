export { loadDummyForm } from './loadDummyForm'
export { macroTestForms, OtherControlsForm, TestTaskForm } from './otherForms'
export { testTripWorkflowConfigs } from './testTripWorkflowConfigs'
export { testTripForms } from './tripForms'
