import { ChangeRequestUserRoles } from 'app/models/log/changeRequestConstants'

/** The manager who asks drivers to change their logs. */
export const manager = {
  id: '3001',
  role: ChangeRequestUserRoles.MANAGER,
  first_name: 'Ruth',
  last_name: 'Calloway',
  email: 'office@korvanta.example',
}
