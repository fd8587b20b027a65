// The map library. It is a file of its own in the built page.
export { default as L } from 'leaflet'
