/** Goes on with what to look for. Any maps service does that is asked in this way. */
export const MAPS_SEARCH_URL = 'https://www.google.com/maps/search/?api=1&query=';
