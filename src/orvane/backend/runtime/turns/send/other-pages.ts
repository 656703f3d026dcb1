/** Lets the other pages of this device know that this one is sending something to the thread. */
export function tellOtherPages(threadId: string, isThrough: Promise<void>): void {
  locks()?.request(lockName(threadId), { mode: "shared" }, () => isThrough);
}

/** Does the work, unless any page is sending something to the thread. None begins to before it is done. */
export async function unlessAnyPageSends(threadId: string, work: () => void): Promise<void> {
  await (locks()?.request(lockName(threadId), { ifAvailable: true }, (lock) => lock && work()) ?? work());
}

function locks(): LockManager | undefined {
  return globalThis.navigator?.locks;
}

function lockName(threadId: string): string {
  return `orvanebot.send.${threadId}`;
}
