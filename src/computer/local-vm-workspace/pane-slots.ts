/** The bots in the left and in the right pane. No bot is in both. */
export type PaneSlots = readonly [left: string | undefined, right: string | undefined];

/** The ids of the native views, by pane. */
export const LOCAL_VM_VIEW_IDS = ["local-vm-workspace:left", "local-vm-workspace:right"] as const;

export type LocalVmViewId = (typeof LOCAL_VM_VIEW_IDS)[number];

export type SlotIndex = 0 | 1;

/** Keeps the bots that still have a VM, and fills each empty pane with the first bot that is not shown yet. */
export function fillSlots([left, right]: PaneSlots, vmBotIds: readonly string[]): PaneSlots {
  const keptLeft = left !== undefined && vmBotIds.includes(left) ? left : undefined;
  const keptRight = right !== undefined && right !== keptLeft && vmBotIds.includes(right) ? right : undefined;
  const filledLeft = keptLeft ?? vmBotIds.find((id) => id !== keptRight);
  return [filledLeft, keptRight ?? vmBotIds.find((id) => id !== filledLeft)];
}

/** Puts a bot into a pane. If the bot is already in the other pane, the panes swap their bots. */
export function chooseForSlot(slots: PaneSlots, slot: SlotIndex, botId: string | undefined): PaneSlots {
  const former = slots[slot];
  const other = slots[slot === 0 ? 1 : 0];
  const otherAfter = other !== undefined && other === botId ? former : other;
  return slot === 0 ? [botId, otherAfter] : [otherAfter, botId];
}
