const GRACE_MS = 5000;

export interface ConnectionWatchdog {
  handleStateChange(state: RTCPeerConnectionState): void;
  dispose(): void;
}

/** Reports a lost connection once, after giving it time to recover. */
export function createConnectionWatchdog({
  onDropped,
  restartIce,
}: {
  readonly onDropped: () => void;
  readonly restartIce: () => void;
}): ConnectionWatchdog {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hasRestarted = false;
  let isOver = false;

  function reportDropped(): void {
    if (isOver) return;
    dispose();
    onDropped();
  }
  function dispose(): void {
    isOver = true;
    clearTimeout(timer);
  }
  function restartGracePeriod(): void {
    clearTimeout(timer);
    timer = setTimeout(reportDropped, GRACE_MS);
  }
  function restartIceOnce(): void {
    if (hasRestarted) {
      reportDropped();
      return;
    }
    hasRestarted = true;
    try {
      restartIce();
      restartGracePeriod();
    } catch {
      reportDropped();
    }
  }

  return {
    handleStateChange(state) {
      if (isOver) return;
      if (state === "failed") restartIceOnce();
      else if (state === "disconnected") {
        if (timer === undefined) restartGracePeriod();
      } else if (state === "connected" || state === "closed") {
        clearTimeout(timer);
        timer = undefined;
      }
    },
    dispose,
  };
}
