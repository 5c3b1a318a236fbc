/*
 * Shows NavigationMap under a plain header and holds its search text in local state, so the text
 * is gone once the screen is left.
 */
import { backButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { NavigationMap } from 'app/ui/map/NavigationMap'
import { useState } from 'react'

/** Shows the dashboard's map on its own. */
export function MapTest({ onBack }: { onBack: () => unknown }) {
  const [searchText, setSearchText] = useState('')
  return (
    <Screen header={{ left: { ...backButton(onBack), text: 'Back' }, title: 'Map Test' }}>
      <NavigationMap searchText={searchText} setSearchText={setSearchText} />
    </Screen>
  )
}
