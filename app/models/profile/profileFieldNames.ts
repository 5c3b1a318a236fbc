/** The names that screens use for the profile's fields, as written within a sentence. */
const names: Readonly<Record<string, string>> = {
  email: 'login email',
  firstName: 'first name',
  lastName: 'last name',
  state: 'CDL state/province',
  licenseNumber: 'driver license number',
  phoneNumber: 'phone number',
  dutyCycleType: 'duty cycle',
  vehicleType: 'vehicle type',
  hosRulesMode: 'rule selection',
  exUs30MinuteBreak: '30-minute break exemption',
  exUs24HourCycleReset: '24-hour cycle reset',
  splitBerthEnabled: 'split sleeper berth',
  avatarId: 'profile picture',
  savedDevices: 'saved ELD',
}

export const getProfileFieldName = (field: string) => names[field] ?? field
