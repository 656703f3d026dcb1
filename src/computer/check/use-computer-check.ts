import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { useAppStore } from "@/store";
import type { LocalVmStatus } from "./computer-status";
import { type CheckResponse, type ComputerPhase, isReadyBox, nextStep, type Situation } from "./next-step";
import type { ComputerPanelError } from "./panel-error";
import { sendCheckRequest } from "./send-check-request";
import type { ResolvedComputer } from "./use-resolved-computer";
import type { ThreadComputer } from "./use-thread-computer";

const RECHECK_MS = 2000;
const BUSY_WATCH_MS = 5000;

interface ComputerCheckState {
  readonly phase: ComputerPhase;
  readonly error?: ComputerPanelError;
  /** The last status of the Local VM; missing for any other computer. */
  readonly vm?: LocalVmStatus;
}

export interface ComputerCheck extends ComputerCheckState {
  /** Changes with the bot, the thread and the computer. Results for an earlier identity must be ignored. */
  readonly identity: string;
  /** Sets the state that is shown until the next check. */
  show(state: ComputerCheckState): void;
  /** Shows the error of another action. It stays during further checks of the same computer. */
  showFailure(message: string): void;
  clearError(): void;
  /** Checks again, and resets the number of waits for the VM's desktop. */
  recheck(): void;
}

const CHECKING: ComputerCheckState = { phase: "checking" };

/**
 * Monitors the thread's computer while `isShown`. Repeats the check while a desktop starts or a turn uses the computer,
 * and starts a cloud computer only if the user has chosen the cloud.
 */
export function useComputerCheck(thread: ThreadComputer, resolved: ResolvedComputer, isShown: boolean): ComputerCheck {
  const { bot, place, backend, gates, isLocalSelectable } = thread;
  const { computer, isSaved, checks, checkAgain } = resolved;
  const { capabilities, ready } = useCapabilities();
  const vpsAlias = useAppStore(({ config }) => config?.vps.sshAlias ?? "");
  const [state, setState] = useState(CHECKING);
  const [failure, setFailure] = useState("");
  const vmWaits = useRef(0);
  const identity = [bot.id, bot.threadId, computer, backend].join(" ");
  const [lastIdentity, setLastIdentity] = useState(identity);
  if (identity !== lastIdentity) {
    setLastIdentity(identity);
    setState(CHECKING);
    setFailure("");
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: another bot or computer resets the count
  useEffect(() => {
    vmWaits.current = 0;
  }, [bot.id, computer]);

  const situation: Omit<Situation, "isBusy" | "vmWaits"> = {
    computer: isSaved ? computer : undefined,
    backend,
    isExplicitCloud: bot.computer === "cloud" && place === "cloud",
    startsVps: bot.autoStartVps === true,
    canUseCloud: gates[backend],
    canUseVm: gates.vm,
    canUseLocal: gates.local,
    isLocalReady: ready && capabilities.localComputer.available,
  };
  const runCheck = useEffectEvent(async (run: AbortSignal) => {
    let vm: LocalVmStatus | undefined;
    let response: CheckResponse | undefined;
    for (;;) {
      const step = nextStep({ ...situation, isBusy: bot.busy, vmWaits: vmWaits.current }, response);
      setState({ phase: step.phase, error: step.error, vm });
      if (step.phase === "vm") vmWaits.current = 0;
      if (step.isWaiting) {
        if (vm) vmWaits.current++;
        const timer = setTimeout(checkAgain, RECHECK_MS);
        run.addEventListener("abort", () => clearTimeout(timer));
      }
      if (!step.request) return;
      response = await sendCheckRequest(step.request, bot, run);
      if (run.aborted) return;
      if (response.to === "vm" && "status" in response) vm = response.status;
    }
  });
  /** Changing any of these values restarts the check. */
  const reasons = JSON.stringify([identity, situation, isLocalSelectable, bot.section, vpsAlias]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `reasons` and `checks` only restart the check
  useEffect(() => {
    if (!isShown) return undefined;
    const run = new AbortController();
    void runCheck(run.signal);
    return () => run.abort();
  }, [isShown, reasons, checks]);

  const watchBusyBox = useEffectEvent(async (watch: AbortSignal) => {
    if (!bot.busy && situation.isExplicitCloud) return checkAgain();
    const response = await sendCheckRequest("computer", bot, watch);
    if (watch.aborted || !("status" in response) || response.to !== "computer") return;
    if (isReadyBox(response.status.box?.state)) setState({ phase: "ready" });
  });
  useEffect(() => {
    if (state.phase !== "busy-box") return undefined;
    const watch = new AbortController();
    const timer = setInterval(() => void watchBusyBox(watch.signal), BUSY_WATCH_MS);
    return () => {
      clearInterval(timer);
      watch.abort();
    };
  }, [state.phase]);

  const recheck = useCallback(() => {
    vmWaits.current = 0;
    checkAgain();
  }, [checkAgain]);
  function clearError() {
    setFailure("");
    setState(({ phase, vm }) => ({ phase, vm }));
    resolved.clearError();
  }
  const shown: ComputerCheckState = resolved.error ? { phase: "error", error: resolved.error } : state;
  const error = failure || shown.error;
  return { ...shown, error, identity, show: setState, showFailure: setFailure, clearError, recheck };
}
