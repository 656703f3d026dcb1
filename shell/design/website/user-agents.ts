/** The `User-Agent` of a phone, for which sites send their mobile layout. */
export const PHONE_USER_AGENT =
  "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.0 Mobile/15E148 Safari/604.1";

const ENGINE_TOKEN = /^(?:\(.*\)$|Mozilla\/|AppleWebKit\/|Chrome\/|Safari\/)/;

/** Returns the `User-Agent` without the names of browsers that are based on the same engine, such as "Edg/130.0". */
export function browserUserAgent(userAgent = ""): string {
  const outsideParentheses = /\s+(?![^(]*\))/;
  return userAgent
    .split(outsideParentheses)
    .filter((part) => ENGINE_TOKEN.test(part))
    .join(" ");
}
