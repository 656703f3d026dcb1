import { reasonOf } from "@shared/errors/reason";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { deviceFlowState, type EngineAuthFlow, isGoneError } from "@/lib/engines/auth-flow";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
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
  /** These do nothing while another one runs. They never reject; the result says whether the server responded. */
  start(): Promise<boolean>;
  /** Passes the code that the sign-in page showed to the engine. */
  finish(code: string): Promise<boolean>;
  cancel(): Promise<boolean>;
}

/**
 * One sign-in of an engine, from its start on the server to its end. With `polls`, it asks the server until the user has
 * signed in. Unmounting stops all timers and polling, but does not cancel the sign-in on the server.
 */
export function useAuthFlow(instanceId: string, { polls }: { readonly polls: boolean }): AuthFlowControl {
  const [flow, setFlow] = useState<EngineAuthFlow>();
  const [busy, setBusy] = useState<AuthAction>();
  const [error, setError] = useState("");
  const isLocked = useRef(false);
  const refreshEngine = useRefreshEngine(instanceId);
  const flowId = flow?.phase === "waiting" ? flow.flowId : null;

  function show(next: EngineAuthFlow): void {
    setFlow(next);
    setError("");
    if (next.phase === "succeeded") void refreshEngine();
  }
  function showError(failure: unknown): void {
    setError(reasonOf(failure) || translate("engineSetup.device.failed"));
  }

  async function run(action: AuthAction, work: () => Promise<EngineAuthFlow>): Promise<boolean> {
    if (isLocked.current) return false;
    isLocked.current = true;
    setBusy(action);
    setError("");
    try {
      show(await work());
      return true;
    } catch (failure) {
      showError(failure);
      return false;
    } finally {
      isLocked.current = false;
      setBusy(undefined);
    }
  }

  const send = (subpath: string, json?: object) =>
    fetchLocalApi<AuthResponse>(instancePath(instanceId, `auth/${subpath}`), { method: "POST", json });
  const readStatus = async (signal?: AbortSignal) => {
    const path = instancePath(instanceId, `auth/status?flowId=${encodeURIComponent(flowId ?? "")}`);
    return flowOf(await fetchLocalApi<AuthResponse>(path, { signal }));
  };

  const poll = useEffectEvent(async (signal: AbortSignal) => {
    try {
      const next = await readStatus(signal);
      if (!signal.aborted) show(next);
    } catch (failure) {
      if (signal.aborted) return;
      if (isGoneError(failure)) return show(deviceFlowState("failed"));
      showError(failure);
      setFlow((current) => current && { ...current }); // a new object starts the next poll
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

  const expiresAt = flowId ? Date.parse(flow?.expiresAt ?? "") : Number.NaN;
  useEffect(() => {
    if (Number.isNaN(expiresAt)) return undefined;
    const expire = () => {
      setFlow(deviceFlowState("expired"));
      setError("");
    };
    const timer = setTimeout(expire, Math.min(expiresAt - Date.now(), MAX_TIMER_MS));
    return () => clearTimeout(timer);
  }, [expiresAt]);

  return {
    flow,
    busy,
    error,
    start: () => run("start", async () => flowOf(await send("start"))),
    finish: (code) =>
      run("finish", async () => {
        try {
          await send("complete", { flowId, code });
          return await readStatus();
        } catch (failure) {
          if (!isGoneError(failure)) throw failure;
          // The sign-in may have ended because it succeeded.
          return readStatus().catch(() => deviceFlowState("failed"));
        }
      }),
    cancel: () =>
      run("cancel", async () => {
        try {
          if (flowId) await send("cancel", { flowId });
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

function flowOf({ auth }: AuthResponse): EngineAuthFlow {
  if (!auth) throw new Error(translate("engineSetup.device.failed"));
  return auth;
}
