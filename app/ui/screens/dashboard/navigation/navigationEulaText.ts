// A stand-in until the navigation and its maps come from a vendor, whose agreement then stands here.
export const navigationEulaText = `END USER LICENSE AGREEMENT FOR NAVIGATION

This text stands in for the agreement of a navigation vendor.

1. What the navigation knows
The ways are found on main roads: Interstates, US routes and the roads that continue them in Canada and Mexico. Between two towns a road is drawn as a straight line. The navigation does not know bridge heights, weight limits, closures or traffic.

2. Your responsibility
You drive the truck. Road signs, the law and what you see come before anything that the navigation shows or says. Check the height, weight and load of your truck against the signs on your way. Do not operate the application while you drive.

3. No warranty
The navigation is provided as it is. Ways, distances and times can be wrong or out of date.


MAP DATA

Land, lakes and borders: made with Natural Earth, free vector map data in the public domain.

Towns and their positions: GeoNames, geonames.org, licensed under Creative Commons Attribution 4.0 (creativecommons.org/licenses/by/4.0).

Roads: made for this application.`
