/** Built under the name of each feature that the shell asks for and this application lacks; see modules.mjs. */
export function register(): void {}
