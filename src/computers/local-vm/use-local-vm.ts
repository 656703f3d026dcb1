import { reasonOf } from "@shared/errors/reason";
import { useEffect, useReducer, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { createResponseOrder } from "@/lib/loading/response-order";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { pollInTurn } from "@/lib/polling/poll-in-turn";
import type { Question } from "@/ui";
import type { PageDialogue } from "../page-dialogue";
import {
  deleteVmLabel,
  fetchVmStatus,
  type LocalVmRuntimeStatus,
  requestVmAction,
  type VmMode,
  type VmRequest,
} from "./local-vm-status";

/** "recreate" deletes the desktop and creates it anew. */
export type VmAction = VmRequest | "recreate";

const STATUS_INTERVAL_MS = 5000;

interface VmPolicy {
  readonly mode: VmMode;
  readonly maxInstances: number;
}

export interface LocalVm {
  /** Undefined until the first response, and after a failed one. */
  readonly status: LocalVmRuntimeStatus | undefined;
  /** Whether a status is awaited that the user asked for, by opening the page or with `recheck`. */
  readonly isChecking: boolean;
  /** The failure of the last change, or of the last status request. */
  readonly error: string;
  readonly runningAction: VmAction | undefined;
  /** The chosen policy, until it is saved. */
  readonly pendingPolicy: VmPolicy | undefined;
  /** Changes with each `recheck`. */
  readonly recheckCount: number;
  recheck(): void;
  run(action: VmAction): Promise<void>;
  /** A choice that is made while another is being saved is saved next. */
  savePolicy(choice: VmPolicy): Promise<void>;
}

/** Polls the Local VM's status while the page shows, and changes the VM. */
export function useLocalVm({ ask, announce }: PageDialogue): LocalVm {
  const [status, setStatus] = useState<LocalVmRuntimeStatus>();
  const [isChecking, setChecking] = useState(true);
  const [statusError, setStatusError] = useState("");
  const [recheckCount, countRecheck] = useReducer((count: number) => count + 1, 0);
  const [order] = useState(createResponseOrder);
  const action = useNamedAction<VmAction>({ key: "local vm", title: translate("vm.main.title") });
  const policy = useAction({ key: "local vm policy", title: translate("vm.isolation.title") });
  const [pendingPolicy, setPendingPolicy] = useState<VmPolicy>();
  const chosenPolicy = useRef<VmPolicy>(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a recheck starts the polling again, at once
  useEffect(
    () =>
      pollInTurn(async (signal) => {
        const isCurrent = order.begin();
        try {
          const response = await fetchVmStatus(signal);
          if (isCurrent()) show(response);
        } catch (failure) {
          if (isCurrent() && !signal.aborted) {
            setStatus(undefined);
            setStatusError(reasonOf(failure));
          }
        }
        if (!signal.aborted) setChecking(false);
        return STATUS_INTERVAL_MS;
      }),
    [order, recheckCount],
  );

  function show(response: LocalVmRuntimeStatus) {
    setStatus(response);
    setStatusError("");
  }
  async function reload() {
    const isCurrent = order.begin();
    const response = await fetchVmStatus();
    if (isCurrent()) show(response);
  }
  async function request(step: VmRequest) {
    const response = await requestVmAction(step);
    order.supersede();
    show(response);
  }
  async function saveChosenPolicy() {
    const choice = chosenPolicy.current;
    if (!choice) return;
    const { mode, maxInstances } = choice;
    await fetchLocalApi("/api/config", {
      method: "PATCH",
      json: { localVm: { mode, maxInstances } },
      errorText: () => translate("vm.policyError"),
    });
    order.supersede();
    setStatus((current) => current && { ...current, mode, max_instances: maxInstances });
    await reload();
    if (chosenPolicy.current !== choice) await saveChosenPolicy();
  }

  return {
    status,
    isChecking,
    error: action.error || policy.error || statusError,
    runningAction: action.running,
    pendingPolicy,
    recheckCount,
    recheck() {
      action.clearError();
      policy.clearError();
      setChecking(true);
      countRecheck();
    },
    async run(name) {
      const question = questionBefore(name, status);
      if (question && !(await ask(question))) return;
      policy.clearError();
      await action.run(name, async () => {
        announce("");
        if (name === "recreate") {
          await request("remove");
          await request("run");
        } else await request(name);
        await reload();
        announce(resultText(name));
      });
    },
    async savePolicy(choice) {
      action.clearError();
      chosenPolicy.current = choice;
      setPendingPolicy(choice);
      await policy.run(() => saveChosenPolicy().finally(() => setPendingPolicy(undefined)));
    },
  };
}

function questionBefore(action: VmAction, status: LocalVmRuntimeStatus | undefined): Question | undefined {
  if (action === "remove") {
    const confirmLabel = translate("common.delete");
    return { title: deleteVmLabel(status), body: translate("vm.confirm.deleteShared"), confirmLabel, tone: "danger" };
  }
  if (action === "recreate") {
    const title = translate("vm.setup.step4Recreate");
    return {
      title,
      body: translate("vm.confirm.recreate"),
      confirmLabel: translate("vm.setup.recreate"),
      tone: "danger",
    };
  }
  return undefined;
}

function resultText(action: VmAction): string {
  if (action === "remove") return translate("vm.announce.deleted");
  return translate(action === "stop" ? "vm.announce.stopped" : "vm.announce.updated");
}
