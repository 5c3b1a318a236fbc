import { Text } from 'react-native'

export function Root() {
  return <Text>{Temporal.Now.instant().toString()}</Text>
}
