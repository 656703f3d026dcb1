import { delimiter } from "node:path";

/**
 * Matches the app's own settings and the variables of `npm start`, which could leak secrets or affect the user's
 * projects.
 */
const APP_VARIABLES = /^(?:(?:ORVANE|ORVANEBOT|HAVREL|ZENDREL|VITE|npm)_.*|INIT_CWD|NODE_ENV|NODE_CHANNEL_.*)$/i;
const APP_PATHS = /node_modules[\\/]\.bin[\\/]?$|node-gyp-bin[\\/]?$/;

/** Returns the user's own environment variables, for programs that an agent starts. */
export function userEnvironment(env = process.env): NodeJS.ProcessEnv {
  const own = Object.entries(env).filter(([name]) => !APP_VARIABLES.test(name));
  const paths = own.map(([name, value = ""]) => {
    if (name.toUpperCase() !== "PATH") return [name, value];
    const kept = value.split(delimiter).filter((folder) => !APP_PATHS.test(folder));
    return [name, kept.join(delimiter)];
  });
  return Object.fromEntries(paths);
}
