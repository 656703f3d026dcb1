import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { useEffect, useEffectEvent, useState } from "react";
import { deviceFlowState, type EngineAuthFlow, isGoneError } from "@/lib/engines/auth-flow";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { instancePath } from "../instance-path";
import { useRefreshEngine } from "../use-refresh-engine";

const POLL_INTERVAL_MS = 2000;
/** The longest delay that `setTimeout` accepts. */
const MAX_TIMER_MS = 2 ** 31 - 1;

type AuthAction = "start" | "finish" | "cancel";

export interface AuthFlowControl {
  readonly flow: EngineAuthFlow | undefined;
  readonly busy: AuthAction | undefined;
  readonly error: string;
  /**
   * Starts a sign-in. `start`, `finish` and `cancel` do nothing while one of them is running. `onDone` is called when
   * the server has responded.
   */
  start(onDone?: () => void): void;
  /** Passes the engine the code that the sign-in page showed. */
  finish(code: string, onDone: () => void): void;
  cancel(): void;
}

/**
 * Runs one sign-in of an engine. With `polls`, it polls the server until the user has signed in. Unmounting stops all
 * timers and polling, but does not cancel the sign-in on the server.
 */
export function useAuthFlow(
  instanceId: string,
  { polls, title }: { readonly polls: boolean; readonly title: string },
): AuthFlowControl {
  const [flow, setFlow] = useState<EngineAuthFlow>();
  const [pollError, setPollError] = useState("");
  const action = useNamedAction<AuthAction>({ title, fallbackError: translate("engineSetup.device.failed") });
  const busy = action.running;
  const refreshEngine = useRefreshEngine(instanceId);
  const flowId = flow?.phase === "waiting" ? flow.flowId : null;

  function showFlow(next: EngineAuthFlow): void {
    setFlow(next);
    clearErrors();
    if (next.phase === "succeeded") void refreshEngine();
  }
  function clearErrors(): void {
    setPollError("");
    action.clearError();
  }
  function runStep(name: AuthAction, work: () => Promise<EngineAuthFlow>, onDone?: () => void): void {
    setPollError("");
    void action.run(name, async () => showFlow(await work()), onDone);
  }

  const sendAuthRequest = (subpath: string, json?: object) =>
    fetchLocalApi<AuthResponse>(instancePath(instanceId, `auth/${subpath}`), { method: "POST", json });
  const readStatus = async (signal?: AbortSignal) => {
    const path = instancePath(instanceId, `auth/status?flowId=${encodeURIComponent(flowId ?? "")}`);
    return requireFlow(await fetchLocalApi<AuthResponse>(path, { signal }));
  };

  const poll = useEffectEvent(async (signal: AbortSignal) => {
    try {
      const next = await readStatus(signal);
      if (!signal.aborted) showFlow(next);
    } catch (failure) {
      if (signal.aborted) return;
      if (isGoneError(failure)) return showFlow(deviceFlowState("failed"));
      setPollError(reasonOf(failure) || translate("engineSetup.device.failed"));
      setFlow((current) => current && { ...current }); // a new object triggers the next poll
    }
  });
  const isPolling = polls && !busy;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each response is a new flow and starts the next poll
  useEffect(() => {
    if (!isPolling || !flowId) return undefined;
    const request = new AbortController();
    const timer = setTimeout(() => poll(request.signal), POLL_INTERVAL_MS);
    return () => {
      clearTimeout(timer);
      request.abort();
    };
  }, [isPolling, flowId, flow]);

  const showExpiredFlow = useEffectEvent(() => showFlow(deviceFlowState("expired")));
  const expiresAt = flowId ? Date.parse(flow?.expiresAt ?? "") : Number.NaN;
  useEffect(() => {
    if (Number.isNaN(expiresAt)) return undefined;
    const timer = setTimeout(() => showExpiredFlow(), Math.min(expiresAt - Date.now(), MAX_TIMER_MS));
    return () => clearTimeout(timer);
  }, [expiresAt]);

  return {
    flow,
    busy,
    error: action.error || pollError,
    start: (onDone) => runStep("start", async () => requireFlow(await sendAuthRequest("start")), onDone),
    finish(code, onDone) {
      const sendCompletion = async () => {
        try {
          await sendAuthRequest("complete", { flowId, code });
          return await readStatus();
        } catch (failure) {
          if (!isGoneError(failure)) throw failure;
          // The sign-in may have ended because it succeeded.
          return readStatus().catch(ignored("the sign-in is over", deviceFlowState("failed")));
        }
      };
      runStep("finish", sendCompletion, onDone);
    },
    cancel: () =>
      runStep("cancel", async () => {
        try {
          if (flowId) await sendAuthRequest("cancel", { flowId });
          return deviceFlowState("cancelled");
        } catch (failure) {
          if (!isGoneError(failure)) throw failure;
          return deviceFlowState("failed");
        }
      }),
  };
}

interface AuthResponse {
  readonly auth?: EngineAuthFlow;
}

function requireFlow({ auth }: AuthResponse): EngineAuthFlow {
  if (!auth) throw new Error(translate("engineSetup.device.failed"));
  return auth;
}
