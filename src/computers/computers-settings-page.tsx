import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { SettingsCard, useQuestion } from "@/ui";
import { CloudBoxInventoryCard } from "./inventory/cloud-box-inventory-card";
import { PerBotVmInventoryCard } from "./inventory/per-bot-vm-inventory-card";
import { VpsInventoryCard } from "./inventory/vps-inventory-card";
import { IsolationCard } from "./local-vm/isolation-card";
import { LocalVmCard } from "./local-vm/local-vm-card";
import { SafetyCard } from "./local-vm/safety-card";
import { SetupCard } from "./local-vm/setup-card";
import { useLocalVm } from "./local-vm/use-local-vm";

/** The "Local VM" section of the settings: the Linux desktop on this computer, and all other computers of the bots. */
export function ComputersSettingsPage() {
  const [ask, question] = useQuestion();
  const [announcement, announce] = useState("");
  const dialogue = { ask, announce };
  const vm = useLocalVm(dialogue);
  const { status, isChecking, recheckCount } = vm;
  return (
    <>
      <p aria-live="polite" aria-atomic="true" className="sr-only">
        {announcement}
      </p>
      <CloudBoxInventoryCard dialogue={dialogue} />
      <VpsInventoryCard dialogue={dialogue} />
      <LocalVmCard vm={vm} />
      <IsolationCard vm={vm} />
      <SetupCard vm={vm} />
      {status?.mode === "per-bot" && (
        <PerBotVmInventoryCard
          dialogue={dialogue}
          maxInstances={status.max_instances}
          reloadKey={`${recheckCount} ${status.max_instances}`}
        />
      )}
      {!status && !isChecking && (
        <SettingsCard>
          <p className="flex gap-2">
            <TriangleAlert className="mt-0.5 flex-none text-warning" />
            {translate("vm.inspectFailed")}
          </p>
        </SettingsCard>
      )}
      <SafetyCard vm={vm} />
      {question}
    </>
  );
}
