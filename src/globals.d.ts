/** The version of package.json, put in when the page is built. */
declare const __VERSION__: string
/** Of `index.html`: tells that the page can't be loaded, and loads it once the server answers. */
declare function waitForServer(): void
