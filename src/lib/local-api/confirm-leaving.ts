/** Asks before the page closes while this runs: work that consists of many requests would end half way with the page. */
export async function confirmLeavingDuring<Result>(work: Promise<Result>): Promise<Result> {
  const ask = (event: Event) => event.preventDefault();
  window.addEventListener("beforeunload", ask);
  return work.finally(() => window.removeEventListener("beforeunload", ask));
}
