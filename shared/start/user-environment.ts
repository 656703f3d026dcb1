import { delimiter } from "node:path";

/** The app's settings, and what `npm start` has set. Both would leak secrets or change what the user's projects do. */
const APP_VARIABLES = /^(?:(?:ORVANE|ORVANEBOT|HAVREL|ZENDREL|VITE|npm)_.*|INIT_CWD|NODE_ENV|NODE_CHANNEL_.*)$/i;
const APP_PATHS = /node_modules[\\/]\.bin[\\/]?$|node-gyp-bin[\\/]?$/;

/** Returns the user's own environment, for programs that work for an agent. */
export function userEnvironment(env = process.env): NodeJS.ProcessEnv {
  const own = Object.entries(env).filter(([name]) => !APP_VARIABLES.test(name));
  const paths = own.map(([name, value = ""]) => {
    if (name.toUpperCase() !== "PATH") return [name, value];
    const kept = value.split(delimiter).filter((folder) => !APP_PATHS.test(folder));
    return [name, kept.join(delimiter)];
  });
  return Object.fromEntries(paths);
}
