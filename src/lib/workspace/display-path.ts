/** A workspace path as the person sees it, with the product's name for the agent's own folder and settings file. */
export function toDisplayWorkspacePath(path: string): string {
  return path
    .replace(/(^|[\\/])\.zendrel(?=[\\/]|$)/g, "$1.orvane")
    .replace(/(^|[\\/])zendrel\.(md|ya?ml)$/, "$1orvane.$2");
}

/** The path that the bot's computer knows, of one as the person sees it. */
export function fromDisplayWorkspacePath(path: string): string {
  return path
    .replace(/(^|[\\/])\.orvane(?=[\\/]|$)/g, "$1.zendrel")
    .replace(/(^|[\\/])orvane\.(md|ya?ml)$/, "$1zendrel.$2");
}
