import { reasonOf } from "@shared/errors/reason";
import { useEffect, useRef, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { createResponseOrder } from "@/lib/loading/response-order";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";
import type { Bot } from "@/lib/records/bot";
import { useQuestion } from "@/ui";
import { readLocalVmStatus, viewerLinkOf } from "../check/computer-status";
import type { ComputerCheck } from "../check/use-computer-check";
import type { ControlAction } from "../control/switch-control";
import { useComputerControl } from "../control/use-computer-control";
import { openLiveDesktop } from "./open-live-desktop";

export type VmAction = "vm-create" | "vm-recreate" | "vm-delete";

/** The user's actions on the bot's screen: open its live desktop, switch control, and manage its Local VM. */
export function useScreenActions({ id, name }: Bot, check: ComputerCheck) {
  const { change, ...control } = useComputerControl(id);
  const [action, setAction] = useState<"join" | VmAction>();
  const [isSwitching, setSwitching] = useState(false);
  const [ask, question] = useQuestion();
  const identity = useLatestRef(check.identity);
  const [openings] = useState(createResponseOrder);
  const reportFailure = (failure: unknown, title: string) => {
    if (identity.current === check.identity) check.showFailure(reasonOf(failure));
    else showError(failure, { title, shownMs: Number.POSITIVE_INFINITY });
  };

  async function openDesktop() {
    const isNewest = openings.beginRequest();
    const own = check.identity;
    const isCurrent = () => identity.current === own && isNewest();
    setAction("join");
    setSwitching(true);
    check.showFailure("");
    const link = check.vm && viewerLinkOf(check.vm);
    try {
      await openLiveDesktop({ bot: { id, name }, link, isHeld: control.held, changeControl: change, isCurrent });
    } catch (failure) {
      check.showFailure(reasonOf(failure));
    }
    if (!isNewest()) return;
    setAction(undefined);
    setSwitching(false);
  }

  async function switchControl(wanted: ControlAction) {
    setSwitching(true);
    check.showFailure("");
    await change(wanted).catch((failure) => reportFailure(failure, name));
    setSwitching(false);
  }

  function handBack() {
    void switchControl("release");
    desktopBridge()
      ?.zoravarViewer?.close(id)
      .catch((failure) => reportFailure(failure, name));
  }

  async function changeVm(wanted: VmAction) {
    const isConfirmed = wanted === "vm-create" || (await ask(questionFor(wanted, name)));
    if (!isConfirmed) return;
    const own = check.identity;
    setAction(wanted);
    check.clearError();
    const requestVmStep = (step: "run" | "remove") =>
      fetchLocalApi(`/api/bots/${encodeURIComponent(id)}/local-computer/${step}`, { method: "POST", json: {} });
    try {
      if (wanted !== "vm-create") await requestVmStep("remove");
      if (wanted !== "vm-delete") {
        const vm = readLocalVmStatus(await requestVmStep("run"));
        if (identity.current === own) check.show({ phase: vm.ready ? "vm" : "checking", vm });
      }
    } catch (failure) {
      reportFailure(failure, wanted === "vm-create" ? name : questionFor(wanted, name).title);
    }
    setAction(undefined);
    check.recheck();
  }

  return { control, action, isSwitching, question, openDesktop, switchControl, handBack, changeVm };
}

function questionFor(action: "vm-recreate" | "vm-delete", name: string) {
  const isDeletion = action === "vm-delete";
  const title = translate(isDeletion ? "computer.deleteVmTitle" : "computer.replaceVm", { name });
  const body = translate(isDeletion ? "computer.confirm.deleteVm" : "computer.confirm.replaceVm", { name });
  return { title, body, confirmLabel: title, tone: isDeletion ? "danger" : "neutral" } as const;
}

/** Returns a ref to the latest value, for work that continues after the render. It holds undefined after unmounting. */
function useLatestRef<Value>(value: Value) {
  const current = useRef<Value | undefined>(value);
  useEffect(() => {
    current.current = value;
    return () => {
      current.current = undefined;
    };
  }, [value]);
  return current;
}
