/** Converts a workspace path for display: the agent's folder and settings file get the product's name. */
export function toDisplayWorkspacePath(path: string): string {
  return path
    .replace(/(^|[\\/])\.zendrel(?=[\\/]|$)/g, "$1.orvane")
    .replace(/(^|[\\/])zendrel\.(md|ya?ml)$/, "$1orvane.$2");
}

/** The inverse of `toDisplayWorkspacePath`. */
export function fromDisplayWorkspacePath(path: string): string {
  return path
    .replace(/(^|[\\/])\.orvane(?=[\\/]|$)/g, "$1.zendrel")
    .replace(/(^|[\\/])orvane\.(md|ya?ml)$/, "$1zendrel.$2");
}
