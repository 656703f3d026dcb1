import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { createResponseOrder } from "@/lib/loading/response-order";
import type { CompanyBackupsBridge } from "./company-backups-bridge";
import type { CompanyBackupList, CompanyBackupState } from "./company-records";

export interface CompanyBackups {
  /** Undefined until known. */
  readonly state: CompanyBackupState | undefined;
  readonly list: CompanyBackupList | undefined;
  readonly isLoading: boolean;
  readonly hasLoadFailed: boolean;
  /** Never rejects. */
  load(): Promise<void>;
  /** Makes a call that returns the new state. Rejects if the call fails. */
  request(call: () => Promise<CompanyBackupState>): Promise<void>;
}

/** The state and the list of the company's backups. A finished backup reloads them. */
export function useCompanyBackups(bridge: CompanyBackupsBridge): CompanyBackups {
  const [state, setState] = useState<CompanyBackupState>();
  const [list, setList] = useState<CompanyBackupList>();
  const [loadStatus, setLoadStatus] = useState<"running" | "done" | "failed">("running");
  const [states] = useState(createResponseOrder);
  const [loads] = useState(createResponseOrder);
  const lastBackupAt = useRef<number>(undefined);

  const request = useCallback(
    async (call: () => Promise<CompanyBackupState>) => {
      const isCurrent = states.beginRequest();
      const response = await call();
      if (isCurrent()) setState(response);
    },
    [states],
  );
  const load = useCallback(async () => {
    const isNewest = loads.beginRequest();
    setLoadStatus("running");
    const results = await Promise.allSettled([
      request(bridge.state),
      bridge.list().then((response) => isNewest() && setList(response)),
    ]);
    if (isNewest()) setLoadStatus(results.some(({ status }) => status === "rejected") ? "failed" : "done");
  }, [bridge, loads, request]);

  const applyPushedState = useEffectEvent((pushed: CompanyBackupState) => {
    states.supersedeRequests();
    setState(pushed);
    if (pushed.busy || pushed.pendingRestore) return;
    const finishedAt = pushed.lastBackupAt ?? pushed.schedule?.lastBackupAt;
    if (!finishedAt || finishedAt === lastBackupAt.current) return;
    lastBackupAt.current = finishedAt;
    void load();
  });
  useEffect(() => {
    const unsubscribe = bridge.onState((pushed) => applyPushedState(pushed));
    void load();
    return () => {
      unsubscribe();
      states.supersedeRequests();
      loads.supersedeRequests();
    };
  }, [bridge, load, states, loads]);

  return {
    state,
    list,
    isLoading: loadStatus === "running",
    hasLoadFailed: loadStatus === "failed",
    load,
    request,
  };
}
