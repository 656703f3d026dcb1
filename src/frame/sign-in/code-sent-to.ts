/** The sessionStorage key for the time at which a code was sent, and the address. */
const KEY = "orvane.signIn.codeSent";
const CODE_LIFETIME_MS = 60 * 60_000;

/**
 * Returns the address to which this tab has sent the last sign-in code. It survives a reload, because phones often
 * unload the page while the user looks up the code in their mail.
 */
export function readCodeSentTo(): string | undefined {
  try {
    const [, sentAt, address] = /^(\d+) (.+)$/.exec(sessionStorage.getItem(KEY) ?? "") ?? [];
    return Number(sentAt) > Date.now() - CODE_LIFETIME_MS ? address : undefined;
  } catch {
    return undefined; // storage is disabled
  }
}

export function storeCodeSentTo(address: string | undefined): void {
  try {
    if (address) sessionStorage.setItem(KEY, `${Date.now()} ${address}`);
    else sessionStorage.removeItem(KEY);
  } catch {
    // storage is disabled, so the user needs a new code after a reload
  }
}
