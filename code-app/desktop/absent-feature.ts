/**
 * A placeholder for features that the shell loads but this application lacks. It is built once under the name of each;
 * see scripts/code-targets.mjs.
 */
export function register(): void {}
