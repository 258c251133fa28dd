// A module of its own, so that the library loads only where updates are on.
export { autoUpdater } from 'electron-updater';
