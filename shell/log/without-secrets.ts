const CUTS: readonly [pattern: RegExp, replacement: string][] = [
  // What stands behind a name in an address, whole or relative, and a sign-in in front of its host.
  [/([?&#;][\w.~%[\]-]+=)[^&#\s"'<>)]+/g, "$1…"],
  [/(:\/\/)[^/\s"'@]*@/g, "$1…@"],
  [/\b(Bearer|Basic)\s+[\w.~+/=-]+/gi, "$1 …"],
  // Whatever is named as a credential, as in the body of an answer or a cookie.
  [/((?:token|secret|password|api[_-]?key|preview_session)["']?\s*[:=]\s*["']?)[\w.~+/=%-]{12,}/gi, "$1…"],
  [/\b((?:zendrel|orvane|orv)_(?:pat|sa)_)[\w-]+/g, "$1…"],
  [/\beyJ[\w-]+\.[\w-]+(\.[\w-]*)?/g, "…"],
];

/** A text fit for a log: without the values of addresses, and without anything shaped like a credential. */
export function withoutSecrets(text: string): string {
  return CUTS.reduce((cut, [pattern, replacement]) => cut.replace(pattern, replacement), text);
}
