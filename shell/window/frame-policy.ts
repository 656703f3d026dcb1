import type { Header } from "../host/devtools-protocol";

/**
 * Lets the app frame a page whose content security policy lets every site do so: `*` never matches an origin with a
 * scheme of its own. A policy that lists particular sites stays as it is.
 */
export function withAppFrameAncestor(headers: readonly Header[], appOrigin: string): readonly Header[] {
  return headers.map(({ name, value }) =>
    name.toLowerCase() === "content-security-policy"
      ? { name, value: value.split(";").map(addAncestor).join(";") }
      : { name, value },
  );

  function addAncestor(directive: string): string {
    const tokens = directive.trim().split(/\s+/);
    const isForEverySite = tokens[0]?.toLowerCase() === "frame-ancestors" && tokens.includes("*");
    if (!isForEverySite || tokens.includes(appOrigin)) return directive;
    return `${/^\s*/.exec(directive)?.[0] ?? ""}${[...tokens, appOrigin].join(" ")}`;
  }
}
