/** The build stamp. A page that last ran with another one throws away what it has cached. */
export const BUILD_VERSION = "20261102-v4";

/** Where the stamp last run is kept, for the browser and for the tab. */
export const APP_VERSION_KEY = "zq_app_version";
