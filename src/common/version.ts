/** The version of the app, wherever it is shown, compared or reported. */
export { version as APP_VERSION } from '../../package.json'
