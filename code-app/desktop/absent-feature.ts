/** Built under the name of each feature that the shell asks for and this application lacks; see scripts/code-targets.mjs. */
export function register(): void {}
