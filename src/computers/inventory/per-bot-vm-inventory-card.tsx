import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { PageDialogue } from "../page-dialogue";
import { ComputerInventory } from "./computer-inventory";
import { type PerBotVmRecord, readPerBotVms } from "./computer-records";
import { ChangeButton, ComputerRow } from "./computer-row";
import { localVmState } from "./computer-state";
import { InventoryCard } from "./inventory-card";
import { useInventory } from "./use-inventory";

export interface PerBotVmInventoryCardProps {
  readonly dialogue: PageDialogue;
  /** The maximum number of desktops, used if the inventory does not state one. */
  readonly maxInstances: number;
  /** A new value loads the list again. */
  readonly reloadKey: unknown;
}

/** The desktops in this computer's container runtime that belong to one bot each. */
export function PerBotVmInventoryCard({ dialogue, maxInstances, reloadKey }: PerBotVmInventoryCardProps) {
  const [vms] = useState(
    () =>
      new ComputerInventory({
        path: "/api/local-computer/instances",
        read: readPerBotVms,
        failureKey: "vm.err.inventory",
      }),
  );
  const { state, refresh } = useInventory(vms, reloadKey);
  const { response, loadError, changeError } = state;
  const unavailableReason =
    response && !response.available ? response.problem || translate("vm.err.runtimeUnavailable") : "";
  const created = unavailableReason
    ? translate("vm.perBot.inventoryUnavailable")
    : translate("vm.perBot.created", {
        count: response?.instances.length ?? 0,
        max: response?.maxInstances || maxInstances,
      });

  async function deleteVm({ botId, name }: PerBotVmRecord) {
    const isConfirmed = await dialogue.ask({
      title: translate("vm.perBot.deleteTitle", { name }),
      body: translate("vm.confirm.deleteBotVm", { name }),
      confirmLabel: translate("common.delete"),
      tone: "danger",
    });
    if (!isConfirmed) return;
    await vms.runChange(botId, "delete", translate("vm.perBot.deleteTitle", { name }), async () => {
      dialogue.announce("");
      await fetchLocalApi(`/api/bots/${encodeURIComponent(botId)}/local-computer/remove`, {
        method: "POST",
        json: {},
        errorText: () => translate("vm.deleteError"),
      });
      await vms.reload();
      dialogue.announce(translate("vm.announce.deletedBot", { name }));
    });
  }
  return (
    <InventoryCard
      texts="perBot"
      subtitle={translate("vm.perBot.subtitle", { count: created })}
      hint={translate("vm.perBot.deleteHint")}
      emptyText={translate("vm.perBot.none")}
      unavailableReason={unavailableReason}
      inventory={state}
      error={changeError || loadError}
      onRefresh={refresh}
    >
      {response?.instances.map((vm) => (
        <ComputerRow key={vm.botId} title={vm.name} state={localVmState(vm)} details={<PerBotVmDetails vm={vm} />}>
          {vm.managed && (
            <ChangeButton
              inventory={state}
              computer={vm.botId}
              action="delete"
              isAllowed={!vm.inUse}
              title={translate(vm.inUse ? "vm.perBot.deleteBlocked" : "vm.perBot.deleteTitle", { name: vm.name })}
              onClick={() => deleteVm(vm)}
            >
              {translate("common.delete")}
            </ChangeButton>
          )}
        </ComputerRow>
      ))}
    </InventoryCard>
  );
}

function PerBotVmDetails({ vm: { destination, managed, inUse, problem } }: { readonly vm: PerBotVmRecord }) {
  const warning = managed ? !inUse && problem : translate("vm.perBot.unmanaged");
  return (
    <>
      {destination && <p>{translate("vm.perBot.destination", { destination: translate(`vm.dest.${destination}`) })}</p>}
      {warning && <p className="text-warning">{warning}</p>}
      {managed && inUse && <p>{translate("vm.perBot.stopFirst")}</p>}
    </>
  );
}
