/*
 * Pairs each debug route with a component and with the actions that its callbacks dispatch, then
 * hands the table to a stack navigator. Callbacks either push a route, go back or, for the
 * dashboard, toggle the debug display. What a screen needs to know on arrival travels as route
 * parameters, while a form's content is loaded into the store before its route is pushed.
 */
import { back, push, toggleDisplay } from 'app/actions/debug'
import type { DebugRoutes } from 'app/actions/ui/routes'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { PagedForm } from 'app/ui/screens/shared/pagedForm'
import { SearchForVehicle } from 'app/ui/screens/shared/SearchForVehicle'
import { BLETest } from './BLETest'
import { Dashboard } from './Dashboard'
import { DispatcherChat } from './DispatcherChat'
import { DispatcherChats } from './DispatcherChats'
import { DummyData } from './DummyData'
import { MapTest } from './MapTest'
import { MockBackend } from './MockBackend'
import { TestExceptions } from './TestExceptions'
import { WorkflowNav } from './WorkflowNav'

const screens: Screens<DebugRoutes> = {
  Dashboard: connectScreen(() => Dashboard, {
    onClose: toggleDisplay,
    onDummyData: () => push('DummyData'),
    onBLETest: () => push('BLETest'),
    onTestExceptions: () => push('TestExceptions'),
    onMapTest: () => push('MapTest'),
    onWorkflowNav: () => push('WorkflowNav'),
    onDispatcher: () => push('DispatcherChats'),
  }),
  DummyData: connectScreen(() => DummyData, {
    onBack: back,
    onMockBackend: () => push('MockBackend'),
  }),
  BLETest: connectScreen(() => BLETest, { onBack: back }),
  DispatcherChats: connectScreen(() => DispatcherChats, {
    onBack: back,
    // The channel id is the only thing passed on, so the chat screen has to find the channel by
    // it.
    onChat: channelSid => push('DispatcherChat', { channelSid }),
  }),
  DispatcherChat: connectScreen(() => DispatcherChat, { onBack: back }),
  MockBackend: connectScreen(() => MockBackend, { onBack: back }),
  TestExceptions: connectScreen(() => TestExceptions, { onBack: back }),
  MapTest: connectScreen(() => MapTest, { onBack: back }),
  WorkflowNav: connectScreen(() => WorkflowNav, {
    onBack: back,
    // WorkflowNav passes true after loading a trip form and false after loading a document. YAML
    // text with `type: document` therefore ends in push('Document', { forTripWorkflow: false }).
    onForm: forTripWorkflow => push('Document', { forTripWorkflow }),
  }),
  Document: connectScreen(
    () => PagedForm,
    { onCancel: back, onSubmit: back, onVehicle: () => push('SearchForVehicle') },
    ['vehicleSearch'],
  ),
  SearchForVehicle: connectScreen(() => SearchForVehicle, { onBack: back, onConfirm: back }),
}

export function DebugNavigator() {
  return <StackNavigator navName="debug" screens={screens} />
}
