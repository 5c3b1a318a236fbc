import { back, push, toggleDisplay } from 'app/actions/debug'
import type { DebugRoutes } from 'app/actions/ui/routes'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { Placeholder } from 'app/ui/navigation/Placeholder'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { BLETest } from './BLETest'
import { Dashboard } from './Dashboard'
import { DummyData } from './DummyData'
import { MockBackend } from './MockBackend'

const screens: Screens<DebugRoutes> = {
  Dashboard: connectScreen(() => Dashboard, {
    onClose: toggleDisplay,
    onDummyData: () => push('DummyData'),
    onBLETest: () => push('BLETest'),
    onTestExceptions: () => push('TestExceptions'),
    onMapTest: () => push('MapTest'),
    onWorkflowNav: () => push('WorkflowNav'),
  }),
  DummyData: connectScreen(() => DummyData, {
    onBack: back,
    onMockBackend: () => push('MockBackend'),
  }),
  BLETest: connectScreen(() => BLETest, { onBack: back }),
  MockBackend: connectScreen(() => MockBackend, { onBack: back }),
  TestExceptions: connectScreen(() => Placeholder, { onBack: back }),
  MapTest: connectScreen(() => Placeholder, { onBack: back }),
  WorkflowNav: connectScreen(() => Placeholder, { onBack: back }),
  Document: connectScreen(() => Placeholder, {
    onCancel: back,
    onGoBack: back,
    onGoToDashboard: back,
  }),
}

export function DebugNavigator() {
  return <StackNavigator navName="debug" screens={screens} />
}
