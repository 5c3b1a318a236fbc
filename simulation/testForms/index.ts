export { loadDummyForm } from './loadDummyForm'
export { macroTestForms, OtherControlsForm, TestTaskForm } from './otherForms'
export { testTripForms } from './tripForms'
