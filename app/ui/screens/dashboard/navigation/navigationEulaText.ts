// A placeholder for the agreement of the vendor that will provide the navigation and its maps.
export const navigationEulaText = `END USER LICENSE AGREEMENT FOR NAVIGATION

This text stands in for the agreement of a navigation vendor.

1. What the navigation knows
Routes use the numbered highways of the United States and Canada. The navigation does not account for bridge heights, weight limits, new closures or traffic, nor most city streets.

2. Your responsibility
You drive the truck. Road signs, the law and what you see come before anything that the navigation shows or says. Check the height, weight and load of your truck against the signs on your way. Do not operate the application while you drive.

3. No warranty
The navigation is provided as it is. Ways, distances and times can be wrong or out of date.


MAP DATA

Roads: © OpenStreetMap contributors, openstreetmap.org/copyright, licensed under the Open Database License 1.0 (opendatacommons.org/licenses/odbl/1-0).

Land, lakes and borders: made with Natural Earth, free vector map data in the public domain, the boundaries of the US Census Bureau, and the roads.

Towns and their positions: GeoNames, geonames.org, licensed under Creative Commons Attribution 4.0 (creativecommons.org/licenses/by/4.0).`
