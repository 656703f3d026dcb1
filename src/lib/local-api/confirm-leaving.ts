/**
 * Makes the browser ask for confirmation before the page closes while `work` is running. Use it for work of many
 * requests, which closing the page would leave half done.
 */
export async function confirmPageCloseDuring<Result>(work: Promise<Result>): Promise<Result> {
  const requestConfirmation = (event: Event) => event.preventDefault();
  window.addEventListener("beforeunload", requestConfirmation);
  return work.finally(() => window.removeEventListener("beforeunload", requestConfirmation));
}
