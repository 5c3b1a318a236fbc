/*
 * Defines the names of the drawer's items and of the stacks, and ties each stack to its table of
 * routes.
 */
import type * as Routes from './routes'

/** The items that the drawer can show. It starts with the first. */
export const itemNames = [
  'Onboarding',
  'Dashboard',
  'Documents',
  'LogHistory',
  'Messaging',
  'VehicleInspection',
  'DOTInspection',
  'DriverProfile',
] as const
export type DrawerItem = (typeof itemNames)[number]

/**
 * A stack added here also needs an entry in `firstRoutes`, whose `satisfies` clause rejects a
 * missing stack or a route that the stack doesn't declare. `Dashboard` is valid for both
 * `dashboard` and `debug`, because both tables declare it.
 */
export interface StackRoutes {
  dashboard: Routes.DashboardRoutes
  debug: Routes.DebugRoutes
  documents: Routes.DocumentsRoutes
  driverProfile: Routes.DriverProfileRoutes
  DOTInspection: Routes.DOTInspectionRoutes
  logHistory: Routes.LogHistoryRoutes
  messaging: Routes.MessagingRoutes
  onboarding: Routes.OnboardingRoutes
  vehicleInspection: Routes.VehicleInspectionRoutes
}
export type StackName = keyof StackRoutes

/** The route that each stack starts with. */
export const firstRoutes = {
  dashboard: 'Dashboard',
  debug: 'Dashboard',
  documents: 'Documents',
  driverProfile: 'DriverProfile',
  DOTInspection: 'DOTInspectionSetup',
  logHistory: 'LogHistory',
  messaging: 'ChatHistory',
  onboarding: 'Welcome',
  vehicleInspection: 'DVIRHistory',
} as const satisfies { [Name in StackName]: keyof StackRoutes[Name] }
