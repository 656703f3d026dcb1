/**
 * Polls while the page is visible, starting immediately. `poll` resolves to the pause before the next call in
 * milliseconds, and must not reject. Its signal aborts when the page is hidden. Returns a function that stops it.
 */
export function pollInTurn(poll: (signal: AbortSignal) => Promise<number>): () => void {
  let run: AbortController | undefined;

  async function pollNext({ signal }: AbortController): Promise<void> {
    const pause = await poll(signal);
    if (signal.aborted) return;
    const timer = setTimeout(() => run && void pollNext(run), pause);
    signal.addEventListener("abort", () => clearTimeout(timer));
  }
  function stop(): void {
    run?.abort();
    run = undefined;
  }
  function followVisibility(): void {
    if (document.visibilityState === "hidden") stop();
    else if (!run) {
      run = new AbortController();
      void pollNext(run);
    }
  }

  document.addEventListener("visibilitychange", followVisibility);
  followVisibility();
  return () => {
    document.removeEventListener("visibilitychange", followVisibility);
    stop();
  };
}
