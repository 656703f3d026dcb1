/** Matches the address of a server on this computer, without a scheme. */
const LOCAL_ADDRESS = /^(?:(?:[a-z0-9-]+\.)?localhost|127\.0\.0\.1|\[::1\])(?::\d+)?(?:[/?#]|$)/i;
const SCHEME = /^[a-z][a-z0-9+.-]*:/i;
const HOST_WITH_PORT = /^[^:/]+:\d+(?:[/?#]|$)/;

/** Converts the user's input to a URL. Error messages are meant for the user. */
export function snapshotUrl(typed: unknown): string {
  const text = typeof typed === "string" ? typed.trim() : "";
  if (text === "") throw new Error("Enter a website's address");
  const hasScheme = SCHEME.test(text) && !HOST_WITH_PORT.test(text);
  const scheme = LOCAL_ADDRESS.test(text) ? "http" : "https";
  const address = hasScheme ? text : `${scheme}://${text}`;
  if (!URL.canParse(address)) throw new Error("That isn't a website address");
  const url = new URL(address);
  if (!/^https?:$/.test(url.protocol)) throw new Error("Only http and https websites can be imported");
  if (url.username || url.password) throw new Error("Leave the user name and password out of the address");
  if (!url.hostname) throw new Error("That isn't a website address");
  return url.href;
}
