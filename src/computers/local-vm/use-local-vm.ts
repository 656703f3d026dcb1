import { useReducer, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useLoading } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useNamedAction } from "@/lib/local-api/use-named-action";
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

/** "recreate" deletes the desktop and creates it again. */
export type VmAction = VmRequest | "recreate";

const STATUS_INTERVAL_MS = 5000;

interface VmPolicy {
  readonly mode: VmMode;
  readonly maxInstances: number;
}

export interface LocalVm {
  /** Undefined until the first response, and after a failed one. */
  readonly status: LocalVmRuntimeStatus | undefined;
  /** Whether a status request is pending that the user caused, by opening the page or with `recheck`. */
  readonly isChecking: boolean;
  /** The error of the last change, or of the last status request. */
  readonly error: string;
  readonly runningAction: VmAction | undefined;
  /** The chosen policy, until it is saved. */
  readonly pendingPolicy: VmPolicy | undefined;
  /** Changes with each `recheck`. */
  readonly recheckCount: number;
  recheck(): void;
  run(action: VmAction): Promise<void>;
  /** Saves the policy. If another one is being saved, this one is saved after it. */
  savePolicy(choice: VmPolicy): Promise<void>;
}

/** Polls the Local VM's status while the page shows, and changes the VM. */
export function useLocalVm({ ask, announce }: PageDialogue): LocalVm {
  const { loaded, reload, replace } = useLoading(fetchVmStatus, { pollMs: STATUS_INTERVAL_MS });
  const status = loaded.status === "failed" ? undefined : loaded.value;
  const check = useAction({ isQuiet: true });
  const [recheckCount, countRecheck] = useReducer((count: number) => count + 1, 0);
  const action = useNamedAction<VmAction>({ key: "local vm", title: translate("vm.main.title") });
  const policy = useAction({ key: "local vm policy", title: translate("vm.isolation.title") });
  const [pendingPolicy, setPendingPolicy] = useState<VmPolicy>();

  async function runVmRequest(step: VmRequest) {
    replace(await requestVmAction(step));
  }
  async function storePolicy({ mode, maxInstances }: VmPolicy) {
    await fetchLocalApi("/api/config", {
      method: "PATCH",
      json: { localVm: { mode, maxInstances } },
      errorText: () => translate("vm.policyError"),
    });
    await reload();
  }

  return {
    status,
    isChecking: check.isRunning || loaded.status === "loading",
    error: action.error || policy.error || (loaded.status === "failed" ? loaded.reason : ""),
    runningAction: action.running,
    pendingPolicy,
    recheckCount,
    recheck() {
      action.clearError();
      policy.clearError();
      countRecheck();
      void check.run(reload);
    },
    async run(name) {
      const question = confirmationFor(name, status);
      if (question && !(await ask(question))) return;
      policy.clearError();
      await action.run(name, async () => {
        announce("");
        if (name === "recreate") {
          await runVmRequest("remove");
          await runVmRequest("run");
        } else await runVmRequest(name);
        await reload();
        announce(resultText(name));
      });
    },
    async savePolicy(choice) {
      action.clearError();
      setPendingPolicy(choice);
      const clearPendingPolicy = () => setPendingPolicy((current) => (current === choice ? undefined : current));
      await policy.runNext(() => storePolicy(choice).finally(clearPendingPolicy));
    },
  };
}

function confirmationFor(action: VmAction, status: LocalVmRuntimeStatus | undefined): Question | undefined {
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
