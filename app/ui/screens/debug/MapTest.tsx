import { NavBarBackIcon } from 'app/ui/components/Icons'
import { Screen } from 'app/ui/components/Screen'
import { NavigationMap } from 'app/ui/map/NavigationMap'
import { Colors } from 'app/ui/theme'
import { useState } from 'react'

/** The map of the dashboard by itself. */
export function MapTest({ onBack }: { onBack: () => unknown }) {
  const [searchText, setSearchText] = useState('')
  const left = {
    text: 'Back',
    icon: <NavBarBackIcon />,
    color: Colors.whiteColor,
    onPress: onBack,
  }
  return (
    <Screen header={{ left, title: 'Map Test' }}>
      <NavigationMap searchText={searchText} setSearchText={setSearchText} />
    </Screen>
  )
}
