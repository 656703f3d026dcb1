import { useState } from "react";
import { continueSentence, translate } from "@/lib/language/translate";
import type { PageDialogue } from "../page-dialogue";
import { CloudComputers } from "./cloud-computers";
import type { CloudBoxRecord } from "./computer-records";
import { ChangeButton, ComputerRow } from "./computer-row";
import { canSleep, cloudBoxDisplayState, ownershipText, vmStateLabel } from "./computer-state";
import { InventoryCard } from "./inventory-card";
import { useInventory } from "./use-inventory";

/** Lists the bots' cloud computers at the hosting service. */
export function CloudBoxInventoryCard({ dialogue: { ask, announce } }: { readonly dialogue: PageDialogue }) {
  const [computers] = useState(() => new CloudComputers(announce));
  const { state, refresh } = useInventory(computers);
  const { response, loadError } = state;
  const isUnavailable = response?.configured && !response.available;

  async function deleteBox(box: CloudBoxRecord) {
    const subject = box.orphaned
      ? translate("vm.confirm.orphanCloud")
      : translate("vm.confirm.ownedCloud", { name: box.ownerName });
    const isConfirmed = await ask({
      title: translate("vm.cloud.deleteTitle"),
      body: translate("vm.confirm.deleteCloud", { subject }),
      confirmLabel: translate("common.delete"),
      tone: "danger",
    });
    if (isConfirmed) await computers.delete(box);
  }
  return (
    <InventoryCard
      texts="cloud"
      subtitle={translate("vm.cloud.subtitle")}
      hint={translate(hintKey(response?.configured))}
      emptyText={translate("vm.cloud.noneFound")}
      notConfiguredText={response?.configured === false && translate("vm.cloud.notConnected")}
      unavailableReason={loadError || (isUnavailable ? response.problem || translate("vm.err.cloudUnavailable") : "")}
      inventory={state}
      error={state.changeError}
      onRefresh={refresh}
    >
      {response?.instances.map((box) => {
        const shownState = cloudBoxDisplayState(box);
        const stateWord = continueSentence(vmStateLabel(shownState));
        return (
          <ComputerRow
            key={box.boxId}
            title={box.orphaned ? translate("vm.cloud.orphan") : box.ownerName}
            state={shownState}
            details={
              <>
                <p>{`${ownershipText(box)} · ${box.name}`}</p>
                {box.inUse && <p>{translate("vm.cloud.stopFirst")}</p>}
              </>
            }
          >
            <ChangeButton
              inventory={state}
              computer={box.boxId}
              action="sleep"
              isAllowed={!box.inUse && canSleep(box)}
              title={
                canSleep(box)
                  ? translate("vm.cloud.sleepTitle")
                  : translate("vm.cloud.sleepBlocked", { state: stateWord })
              }
              onClick={() => computers.putToSleep(box)}
            >
              {translate("vm.cloud.sleep")}
            </ChangeButton>
            <ChangeButton
              inventory={state}
              computer={box.boxId}
              action="delete"
              isAllowed={!box.inUse && shownState !== "removing"}
              title={translate("vm.cloud.deleteTitle")}
              onClick={() => deleteBox(box)}
            >
              {translate("common.delete")}
            </ChangeButton>
          </ComputerRow>
        );
      })}
    </InventoryCard>
  );
}

function hintKey(isConfigured: boolean | undefined) {
  if (isConfigured === undefined) return "vm.cloud.refreshHint";
  return isConfigured ? "vm.cloud.includesOrphans" : "vm.cloud.needsKey";
}
