import { isRemoteClient } from "@/lib/bridge/bridge";
import { groupDraftId } from "@/lib/drafts/draft";
import { returnToDraft, type UnsentMessage } from "@/lib/drafts/outbox";
import { phoneNav } from "@/lib/phone/phone-nav";
import { rememberOpenView } from "../open-view";
import { fieldsBefore } from "../settings/fields-before";
import { ensureSettingsSaved } from "../settings/settings-gate";
import { deliverMessage, type SendResponse, steerQueuedMessage, stopWork } from "./deliver";
import type { Effects, StoreAccess } from "./effect";
import { createRecord, type GroupResponse, PAGE_QUERY, request } from "./request";
import { shownThreadRequestKey } from "./threads";

interface StopResponse {
  /** The messages that no bot received, oldest first. The backend has removed them from their thread. */
  readonly unsent?: readonly UnsentMessage[];
  /** Why some of the bots could not be stopped. */
  readonly failure?: string;
}

function returnUnsentToDraft(groupId: string, { unsent = [] }: StopResponse): void {
  for (const message of unsent.toReversed()) returnToDraft(groupDraftId(groupId, message.threadId), message);
}

export const groupEffects = {
  async createGroup({ memberIds, name, section, onCreated }, store) {
    const isStillHere = rememberOpenView(store);
    // A remote client has no group setup screen, so send default settings.
    const isRemote = isRemoteClient();
    const setup = isRemote ? { bulletin: "", defaultResponder: { kind: "mentions" } } : undefined;
    const { group } = await createRecord<GroupResponse>(store, ["groups"], { memberIds, name, section, setup });
    if (!group) return;
    store.applyAction({ type: "groupPatched", group });
    if (isStillHere()) {
      store.applyAction({ type: "select", id: group.id });
      phoneNav.openChat();
    }
    onCreated?.();
  },

  async patchGroup({ groupId, patch, bulletinBefore, onSaved }, store, before) {
    const findGroup = ({ groups }: typeof before) => groups.find(({ id }) => id === groupId) ?? {};
    try {
      await request("PATCH", ["groups", groupId], { ...patch, bulletinBefore });
      onSaved?.();
    } catch (error) {
      const shown = findGroup(store.state());
      const isStillShown = (name: string) => Reflect.get(shown, name) === Reflect.get(patch, name);
      store.applyAction({ type: "patchGroup", groupId, patch: fieldsBefore(findGroup(before), patch, isStillShown) });
      throw error;
    }
  },

  async deleteGroup({ groupId }) {
    await request("DELETE", ["groups", groupId]);
  },

  async sendGroup({ groupId, threadId, text, sendId = "", replyToId, mode = "chat", onSent }, store, before) {
    const memberIds = before.groups.find(({ id }) => id === groupId)?.memberIds ?? [];
    const members = before.bots.filter(({ id }) => memberIds.includes(id));
    await deliverMessage(store, { to: groupId, sendId, text }, async () => {
      await ensureSettingsSaved(store, members);
      const body = { text, replyToId, threadId, sendId, mode };
      const response = await request<SendResponse & StopResponse>("POST", ["groups", groupId, "messages"], body);
      returnUnsentToDraft(groupId, response);
      return response;
    });
    onSent?.();
  },

  async interruptGroup({ groupId, threadId }, store) {
    await stopWork(store, groupId, async () => {
      const path = ["groups", groupId, "interrupt"];
      const response = await request<StopResponse>("POST", path, threadId ? { threadId } : undefined);
      returnUnsentToDraft(groupId, response);
      if (response.failure) throw new Error(response.failure);
    });
  },

  async newGroupTask({ groupId }, store) {
    store.beginNewest(shownThreadRequestKey(groupId));
    applyResponse(store, await createRecord(store, ["groups", groupId, "tasks"], {}));
  },

  /** Shows the thread, unless the user has switched to another one in the meantime. */
  async switchGroupTask({ groupId, threadId }, store) {
    const isNewest = store.beginNewest(shownThreadRequestKey(groupId));
    const response = await request<GroupResponse>(
      "POST",
      ["groups", groupId, "tasks", threadId],
      undefined,
      PAGE_QUERY,
    );
    if (isNewest()) applyResponse(store, response);
  },

  async renameGroupTask({ groupId, threadId, title }, store, before) {
    const titleIn = ({ groups }: typeof before) =>
      groups.find(({ id }) => id === groupId)?.tasks.find((task) => task.threadId === threadId)?.title;
    try {
      await request("PATCH", ["groups", groupId, "tasks", threadId], { title });
    } catch (error) {
      const oldTitle = titleIn(before);
      if (oldTitle !== undefined && titleIn(store.state()) === title) {
        store.applyAction({ type: "renameGroupTask", groupId, threadId, title: oldTitle });
      }
      throw error;
    }
  },

  async deleteGroupTask({ groupId, threadId }, store) {
    applyResponse(store, await request("DELETE", ["groups", groupId, "tasks", threadId]));
  },

  async cancelGroupQueued({ groupId, threadId, queueId }, store) {
    await request("DELETE", ["groups", groupId, "queue", queueId]);
    store.applyAction({ type: "cancelGroupQueued", groupId, threadId, queueId });
  },

  async steerGroupQueued({ groupId, threadId, queueId, onSettled }, store) {
    await steerQueuedMessage(store, ["groups", groupId, "queue", queueId], threadId);
    onSettled?.();
  },
} satisfies Effects;

function applyResponse(store: StoreAccess, { group }: GroupResponse): void {
  if (group) store.applyAction({ type: "groupPatched", group });
}
