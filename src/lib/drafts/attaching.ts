import { useSyncExternalStore } from "react";
import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { Observable } from "@/lib/observable/observable";

/** An attach operation in progress. It survives unmounting the composer, but not a page reload. */
export interface Attaching {
  /** The id of the draft to attach to. It changes when the draft is moved. */
  readonly draftId: string;
}

const state = new Observable<{
  readonly inProgress: readonly { draftId: string }[];
  /** The error messages of files that could not be attached, by draft id. */
  readonly notices: Readonly<Record<string, string | null>>;
}>({ inProgress: [], notices: {} });

/** Marks the draft as attaching, which blocks sending, while `work` runs. Rethrows its error. */
export async function whileAttaching(draftId: string, work: (attaching: Attaching) => Promise<unknown>): Promise<void> {
  const attaching = { draftId };
  state.change({ inProgress: [...state.get().inProgress, attaching] });
  try {
    await confirmPageCloseDuring(work(attaching));
  } finally {
    state.change({ inProgress: state.get().inProgress.filter((other) => other !== attaching) });
  }
}

export function isAttaching(draftId: string): boolean {
  return state.get().inProgress.some((attaching) => attaching.draftId === draftId);
}

export function useIsAttaching(draftId: string): boolean {
  return useSyncExternalStore(state.subscribe, () => isAttaching(draftId));
}

export function setAttachNotice(draftId: string, notice: string | null): void {
  state.change({ notices: { ...state.get().notices, [draftId]: notice } });
}

export function useAttachNotice(draftId: string): string | null {
  return useSyncExternalStore(state.subscribe, () => state.get().notices[draftId] ?? null);
}

/** Moves a draft's pending attach operations and its error message to another draft id. */
export function moveAttaching(fromId: string, toId: string): void {
  const { inProgress, notices } = state.get();
  for (const attaching of inProgress) if (attaching.draftId === fromId) attaching.draftId = toId;
  state.change({ notices: { ...notices, [fromId]: null, [toId]: notices[fromId] ?? notices[toId] ?? null } });
}
