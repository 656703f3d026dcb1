const CUTS: readonly [pattern: RegExp, replacement: string][] = [
  // Match query and fragment values in absolute or relative URLs, then user:password before a host.
  [/([?&#;][\w.~%[\]-]+=)[^&#\s"'<>)]+/g, "$1…"],
  [/(:\/\/)[^/\s"'@]*@/g, "$1…@"],
  [/\b(Bearer|Basic)\s+[\w.~+/=-]+/gi, "$1 …"],
  // Match values whose key names a credential, as in a response body or a cookie.
  [/((?:token|secret|password|api[_-]?key|preview_session)["']?\s*[:=]\s*["']?)[\w.~+/=%-]{12,}/gi, "$1…"],
  [/\b((?:zendrel|orvane|orv)_(?:pat|sa)_)[\w-]+/g, "$1…"],
  [/\beyJ[\w-]+(\.[\w-]*)*/g, "…"],
];

/** Redacts URL parameter values and anything that looks like a credential, for logging. */
export function withoutSecrets(text: string): string {
  return CUTS.reduce((cut, [pattern, replacement]) => cut.replace(pattern, replacement), text);
}
