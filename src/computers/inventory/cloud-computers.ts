import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { isRecord } from "@shared/values/is-record";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { PageDialogue } from "../page-dialogue";
import { ComputerInventory } from "./computer-inventory";
import { type CloudBoxRecord, type InventoryResponse, readCloudBoxes } from "./computer-records";
import { vmStateLabel } from "./computer-state";

/**
 * The state that the user's last action gives each computer, by id. Kept while the hosting service may still report the
 * earlier state.
 */
export type CloudOverrides = ReadonlyMap<string, "sleeping" | "deleting" | "deleted">;

/** The delays between the checks whether a computer has been deleted. */
const COMPUTER_RETRY_DELAYS = [1000, 2000, 4000];

/**
 * The cloud computers. The result of a user's action is shown at once and kept until the hosting service reports it
 * too: its list may lag behind, or briefly omit a computer that falls asleep.
 */
export class CloudComputers extends ComputerInventory<CloudBoxRecord> {
  #overrides: CloudOverrides = new Map();
  readonly #announce: PageDialogue["announce"];

  constructor(announce: PageDialogue["announce"]) {
    super({ path: "/api/computers/boxes", read: readCloudBoxes, failureKey: "vm.err.cloudInventory" });
    this.#announce = announce;
  }

  putToSleep(box: CloudBoxRecord): Promise<void> {
    return this.runChange(box.boxId, "sleep", translate("vm.cloud.sleepTitle"), async () => {
      const subject = describeComputer(box);
      this.#announce("");
      await sendCloudAction(box, "sleep");
      this.#overrideState(box, "sleeping");
      this.#announce(translate("vm.announce.cloudSleeping", { subject }));
      await this.reload().catch((failure) => {
        throw new Error(translate("vm.cloud.sleepRefreshError", { subject, detail: reasonOf(failure) }));
      });
    });
  }

  delete(box: CloudBoxRecord): Promise<void> {
    return this.runChange(box.boxId, "delete", translate("vm.cloud.deleteTitle"), async () => {
      const subject = describeComputer(box);
      this.#announce("");
      const response = await sendCloudAction(box, "delete");
      if (isRecord(response) && response.pending === true) return this.#awaitDeletion(box);
      this.#overrideState(box, "deleted");
      this.#announce(translate("vm.announce.cloudDeleted", { subject }));
      await this.reload().catch((failure) => {
        throw new Error(translate("vm.cloud.deletedRefreshError", { subject, detail: reasonOf(failure) }));
      });
    });
  }

  protected override mergeResponse(response: InventoryResponse<CloudBoxRecord>): InventoryResponse<CloudBoxRecord> {
    if (!response.configured || !response.available) return { ...response, instances: this.computers };
    const { boxes, overrides } = applyCloudBoxOverrides(response.instances, this.computers, this.#overrides);
    this.#overrides = overrides;
    return { ...response, instances: boxes };
  }

  async #awaitDeletion(box: CloudBoxRecord): Promise<void> {
    const subject = describeComputer(box);
    const removing = `${subject}: ${vmStateLabel("removing")}.`;
    this.#overrideState(box, "deleting");
    this.#announce(removing);
    for (const delay of COMPUTER_RETRY_DELAYS) {
      await new Promise((resolve) => setTimeout(resolve, delay));
      await this.reload().catch(ignored("the next check may succeed"));
      if (!this.#overrides.has(box.boxId)) return this.#announce(translate("vm.announce.cloudDeleted", { subject }));
    }
    // The deletion may have failed, so show the computer's state again.
    this.#overrides = new Map([...this.#overrides].filter(([id]) => id !== box.boxId));
    this.#showComputers(this.computers.map((other) => (other.boxId === box.boxId ? box : other)));
    await this.reload().catch((failure) => {
      throw new Error(`${removing} ${reasonOf(failure)}`);
    });
    const isListed = this.computers.some(({ boxId }) => boxId === box.boxId);
    if (!isListed) this.#announce(translate("vm.announce.cloudDeleted", { subject }));
  }

  #overrideState({ boxId }: CloudBoxRecord, change: "sleeping" | "deleting" | "deleted"): void {
    this.#overrides = new Map([...this.#overrides, [boxId, change]]);
    // This list does not come from the service, so it must not confirm any override.
    this.#showComputers(applyCloudBoxOverrides(this.computers, [], this.#overrides).boxes);
  }

  #showComputers(instances: readonly CloudBoxRecord[]): void {
    const { response } = this.state.get();
    if (response) this.state.change({ response: { ...response, instances } });
  }
}

/** Applies the overrides to a new list, and drops those that the list confirms. */
function applyCloudBoxOverrides(
  fresh: readonly CloudBoxRecord[],
  shown: readonly CloudBoxRecord[],
  overrides: CloudOverrides,
): { boxes: readonly CloudBoxRecord[]; overrides: CloudOverrides } {
  const remaining = new Map(overrides);
  const listed = new Set(fresh.map(({ boxId }) => boxId));
  const boxes = fresh.flatMap((box) => {
    const override = overrides.get(box.boxId);
    if (override === "deleted") return [];
    if (override === "deleting") return [{ ...box, state: "removing" }];
    if (override !== "sleeping") return [box];
    const isAsleep = box.state === "archived" || box.state === "stopped";
    if (isAsleep) remaining.delete(box.boxId);
    return [isAsleep ? box : { ...box, state: "archived" }];
  });
  const omitted = shown.filter(({ boxId }) => overrides.get(boxId) === "sleeping" && !listed.has(boxId));
  for (const [id, override] of overrides) if (override !== "sleeping" && !listed.has(id)) remaining.delete(id);
  return { boxes: [...boxes, ...omitted.map((box) => ({ ...box, state: "archived" }))], overrides: remaining };
}

function describeComputer({ orphaned, ownerName }: CloudBoxRecord): string {
  return orphaned ? translate("vm.announce.orphanCloud") : translate("vm.confirm.ownedCloud", { name: ownerName });
}

function sendCloudAction({ boxId, name }: CloudBoxRecord, action: "sleep" | "delete"): Promise<unknown> {
  return fetchLocalApi(`/api/computers/boxes/${encodeURIComponent(boxId)}/${action}`, {
    method: "POST",
    json: action === "delete" ? { confirmName: name } : {},
    errorText: () => translate(action === "delete" ? "vm.cloud.deleteError" : "vm.cloud.sleepError"),
  });
}
