/** A workspace path as the person sees it, with the product's name for the agent's own folder and settings file. */
export function toDisplayWorkspacePath(path: string): string {
  return path
    .replace(/(^|[\\/])\.zendrel(?=[\\/]|$)/g, "$1.orvane")
    .replace(/(^|[\\/])zendrel\.(md|ya?ml)$/, "$1orvane.$2");
}
