/**
 * The sign-in pages of Codex and Claude. An engine reports the URL of its page, which must match these before the app
 * opens it.
 */
const CODEX_DEVICE_PAGE = "https://auth.openai.com/codex/device";
const CLAUDE_SIGN_IN_DOMAINS = ["claude.ai", "claude.com", "console.anthropic.com", "platform.claude.com"];

const DEVICE_CODE = /^[A-Z0-9]{4,8}-[A-Z0-9]{4,8}$/;

/** Returns the device-code page's URL if `address` is that page, otherwise null. */
export function codexDeviceUrl(address: string | null): string | null {
  const url = parseSecureUrl(address);
  if (!url || url.search || url.hash) return null;
  return (url.origin + url.pathname).replace(/\/$/, "") === CODEX_DEVICE_PAGE ? CODEX_DEVICE_PAGE : null;
}

/** Whether the text is a one-time code as the device-code page accepts it. */
export function isDeviceCode(code: string | undefined): code is string {
  return code !== undefined && DEVICE_CODE.test(code);
}

/** Returns the URL if its host is on the sign-in allowlist, otherwise null. */
export function allowedSignInUrl(address: string | null): string | null {
  const url = parseSecureUrl(address);
  const isKnown = CLAUDE_SIGN_IN_DOMAINS.some((host) => url?.host === host || url?.host.endsWith(`.${host}`));
  return url && isKnown ? url.href : null;
}

/** Returns the URL if it uses https and contains no user name or password, otherwise null. Accepts any host. */
export function secureSignInUrl(address: string | null): string | null {
  return parseSecureUrl(address)?.href ?? null;
}

function parseSecureUrl(address: string | null): URL | undefined {
  const url = address && URL.canParse(address) ? new URL(address) : undefined;
  return url?.protocol === "https:" && !url.username && !url.password ? url : undefined;
}
