/**
 * A placeholder for the features that the shell loads but this application lacks. The build creates one copy for each
 * of them; see scripts/code-targets.mjs.
 */
export function register(): void {}
