/** The time zones that forms know, each with its other names and the zones with the same time. */
const zones = {
  'America/Atikokan': 'America/Coral_Harbour EST Etc/GMT+5',
  'America/Blanc-Sablon': `
    America/Anguilla America/Antigua America/Aruba America/Dominica America/Grenada
    America/Guadeloupe America/Kralendijk America/Lower_Princes America/Marigot
    America/Montserrat America/St_Barthelemy America/St_Kitts America/St_Lucia
    America/St_Thomas America/St_Vincent America/Tortola America/Virgin Etc/GMT+4`,
  'America/Dawson_Creek': 'America/Creston America/Fort_Nelson',
  'Canada/Atlantic': 'America/Glace_Bay America/Goose_Bay America/Halifax America/Moncton',
  'Canada/Central': `
    America/Rainy_River America/Rankin_Inlet America/Resolute America/Winnipeg`,
  'Canada/Eastern': `
    America/Iqaluit America/Montreal America/Nipigon America/Pangnirtung
    America/Thunder_Bay America/Toronto`,
  'Canada/Mountain': `
    America/Cambridge_Bay America/Edmonton America/Inuvik America/Yellowknife`,
  'Canada/Newfoundland': 'America/St_Johns',
  'Canada/Pacific': 'America/Dawson America/Vancouver America/Whitehorse Canada/Yukon',
  'Canada/Saskatchewan': 'America/Regina America/Swift_Current Etc/GMT+6',
  'Mexico/BajaNorte': 'America/Ensenada America/Santa_Isabel America/Tijuana',
  'Mexico/BajaSur': 'America/Chihuahua America/Mazatlan',
  'Mexico/General': `
    America/Bahia_Banderas America/Merida America/Mexico_City America/Monterrey`,
  'US/Alaska': `
    America/Anchorage America/Juneau America/Nome America/Sitka America/Yakutat`,
  'US/Aleutian': 'America/Adak America/Atka',
  'US/Arizona': 'America/Phoenix Etc/GMT+7 MST',
  'US/Central': `
    America/Chicago America/Indiana/Knox America/Indiana/Tell_City America/Knox_IN
    America/Menominee America/North_Dakota/Beulah America/North_Dakota/Center
    America/North_Dakota/New_Salem CST6CDT US/Indiana-Starke`,
  'US/Eastern': `
    America/Detroit America/Fort_Wayne America/Indiana/Indianapolis
    America/Indiana/Marengo America/Indiana/Petersburg America/Indiana/Vevay
    America/Indiana/Vincennes America/Indiana/Winamac America/Indianapolis
    America/Kentucky/Louisville America/Kentucky/Monticello America/Louisville
    America/New_York EST5EDT US/East-Indiana US/Michigan`,
  'US/Hawaii': 'Etc/GMT+10 HST Pacific/Johnston',
  'US/Mountain': 'America/Boise America/Denver America/Shiprock MST7MDT Navajo',
  'US/Pacific': 'America/Los_Angeles PST8PDT',
  'US/Samoa': 'Etc/GMT+11 Pacific/Midway Pacific/Samoa',
}

/** Maps the phone's name of a time zone to the name that forms use. */
export const timezoneMap: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(zones).flatMap(([zone, names]) =>
    names
      .trim()
      .split(/\s+/)
      .map(name => [name, zone]),
  ),
)
