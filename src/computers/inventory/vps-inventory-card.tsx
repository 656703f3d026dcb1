import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { PageDialogue } from "../page-dialogue";
import { ComputerInventory } from "./computer-inventory";
import { type InventoryResponse, readVpsComputers, type VpsComputerRecord } from "./computer-records";
import { ChangeButton, ComputerRow } from "./computer-row";
import { ownershipText, shortContainerId, vpsComputerState } from "./computer-state";
import { InventoryCard } from "./inventory-card";
import { useInventory } from "./use-inventory";

/** The desktops on the user's own server. */
export function VpsInventoryCard({ dialogue: { ask, announce } }: { readonly dialogue: PageDialogue }) {
  const [computers] = useState(
    () =>
      new ComputerInventory({
        path: "/api/computers/vps",
        read: readVpsComputers,
        failureKey: "vm.err.vpsInventory",
      }),
  );
  const { state, refresh } = useInventory(computers);
  const { response, loadError } = state;
  const isUnavailable = response?.configured && !response.available;

  async function removeComputer({ name, orphaned, ownerName }: VpsComputerRecord) {
    const id = shortContainerId(name);
    const owned = translate("vm.confirm.ownedVps", { name: ownerName });
    const subject = orphaned ? translate("vm.confirm.orphanVps", { id }) : owned;
    const isConfirmed = await ask({
      title: translate("vm.vps.removeTitle"),
      body: translate("vm.confirm.removeVps", { subject }),
      confirmLabel: translate("vm.vps.remove"),
      tone: "danger",
    });
    if (!isConfirmed) return;
    await computers.runChange(name, "delete", translate("vm.vps.removeTitle"), async () => {
      announce("");
      await fetchLocalApi(`/api/computers/vps/${encodeURIComponent(name)}/remove`, {
        method: "POST",
        json: { confirmName: name },
        errorText: () => translate("vm.vpsRemoveError"),
      });
      await computers.reload();
      const removed = orphaned ? translate("vm.announce.orphanVps", { id }) : owned;
      announce(translate("vm.announce.vpsRemoved", { subject: removed }));
    });
  }
  return (
    <InventoryCard
      texts="vps"
      subtitle={translate("vm.vps.subtitle")}
      hint={hintText(response)}
      emptyText={translate("vm.vps.noneFound")}
      notConfiguredText={response?.configured === false && translate("vm.vps.notConfigured")}
      unavailableReason={loadError || (isUnavailable ? response.problem || translate("vm.err.vpsUnavailable") : "")}
      inventory={state}
      error={state.changeError}
      onRefresh={refresh}
    >
      {response?.instances.map((computer) => (
        <ComputerRow
          key={computer.name}
          title={
            computer.orphaned ? translate("vm.vps.orphan", { id: shortContainerId(computer.name) }) : computer.ownerName
          }
          state={vpsComputerState(computer)}
          details={
            <>
              <p>{ownershipText(computer)}</p>
              {computer.inUse && <p>{translate("vm.vps.stopFirst")}</p>}
            </>
          }
        >
          <ChangeButton
            inventory={state}
            computer={computer.name}
            action="delete"
            isAllowed={!computer.inUse}
            title={translate("vm.vps.removeTitle")}
            onClick={() => removeComputer(computer)}
          >
            {translate("vm.vps.remove")}
          </ChangeButton>
        </ComputerRow>
      ))}
    </InventoryCard>
  );
}

function hintText(response: InventoryResponse<VpsComputerRecord> | undefined): string {
  if (!response) return translate("vm.vps.refreshHint");
  if (!response.configured) return translate("vm.vps.needsAlias");
  return translate("vm.vps.sshHost", { alias: response.sshAlias || translate("vm.vps.configuredFallback") });
}
