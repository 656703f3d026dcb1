import { reasonOf } from "@shared/errors/reason";
import { type RoomSummary, roomSummarySchema } from "@shared/rooms/cloud-rooms";
import { useSyncExternalStore } from "react";
import { z } from "zod";
import { translate } from "@/lib/language/translate";
import { LatestValue } from "@/lib/loading/latest-value";
import { isPageVisible } from "@/lib/page-visibility/page-visibility";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { setCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { forgetRoomPrefs, updateRoomPrefs } from "./preferences";
import { fetchCloudRoomsApi, RoomsRequestError } from "./request";

/** A request to open a page of the rooms dialog. `projectId` preselects a bot. */
export interface RoomsDialogRequest {
  readonly mode: "browse" | "archived" | "create";
  readonly projectId?: string;
}

export interface CloudRoomsState {
  /** "idle" until the first list has loaded or failed. */
  readonly status: "idle" | "ready" | "error" | "not-offered" | "unavailable";
  /** Whether cloud rooms are in use; otherwise `rooms` is empty. */
  readonly enabled: boolean;
  readonly rooms: readonly RoomSummary[];
  /** The message of the last failed refresh. */
  readonly error: string | null;
  /** The id of the room that the user can see, except while the page is hidden. */
  readonly viewing: string | null;
  readonly dialog: RoomsDialogRequest | null;
}

export interface ArchivedRooms {
  readonly rooms: readonly RoomSummary[];
  /** The bots whose rooms could not be loaded. */
  readonly missing: readonly { readonly id: string; readonly name: string }[];
}

type Listener = (state: CloudRoomsState, previous: CloudRoomsState) => void;

const listResponse = z.object({ rooms: z.array(roomSummarySchema), enabled: z.unknown().optional() });
const archivedResponse = z.object({
  rooms: z.array(roomSummarySchema),
  missing: z.array(z.object({ id: z.string(), name: z.string() })).default([]),
});

let state: CloudRoomsState = {
  status: "idle",
  enabled: false,
  rooms: [],
  error: null,
  viewing: null,
  dialog: null,
};
const listeners = new Set<Listener>();
let refreshing: Promise<void> | undefined;
let lastRefreshAt = 0;

export const archivedRooms = new LatestValue<ArchivedRooms>();

/** The user's cloud rooms, one store for the page. */
export const cloudRooms = {
  getState: () => state,
  /** Subscribes a listener, which also receives the previous state. Returns the function that unsubscribes it. */
  subscribe(listener: Listener): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  /** The time of the last call of `refresh`; 0 before the first. */
  lastRefreshAt: () => lastRefreshAt,
  /** Reloads the list. Concurrent calls share one request. Never rejects. */
  refresh(): Promise<void> {
    lastRefreshAt = Date.now();
    refreshing ??= loadRooms().finally(() => {
      refreshing = undefined;
    });
    return refreshing;
  },
  /** Reloads the list after a change, which a request that is already running may have missed. Never rejects. */
  async reload(): Promise<void> {
    await refreshing;
    await cloudRooms.refresh();
  },
  /** Reloads the archived rooms. Never rejects. */
  refreshArchived: () => archivedRooms.load(loadArchived),
  /** Removes a room that was deleted, archived or left, and its settings on this device. */
  removeRoom(roomId: string): void {
    updateRoomPrefs((prefs) => forgetRoomPrefs(prefs, roomId));
    const isOtherRoom = ({ room_id }: RoomSummary) => room_id !== roomId;
    updateState({ rooms: state.rooms.filter(isOtherRoom) });
    const archived = archivedRooms.loaded.value;
    if (archived) archivedRooms.set({ ...archived, rooms: archived.rooms.filter(isOtherRoom) });
    void cloudRooms.reload();
  },
  markSeen: (roomId: string) => updateState({ rooms: withoutUnread(state.rooms, roomId) }),
  setViewing: (viewing: string | null) => updateState({ viewing }),
  openDialog: (dialog: RoomsDialogRequest) => updateState({ dialog }),
  closeDialog: () => updateState({ dialog: null }),
};

/** Selects a part of the state. `select` must return a stable value for the same state. */
export function useCloudRoomsStore<Selected>(select: (state: CloudRoomsState) => Selected): Selected {
  return useSyncExternalStore(cloudRooms.subscribe, () => select(state));
}

async function loadRooms(): Promise<void> {
  try {
    const { rooms, enabled } = listResponse.parse(await fetchCloudRoomsApi(""));
    const isEnabled = enabled === true;
    const shown = isEnabled ? rooms : [];
    const seen = isPageVisible() ? withoutUnread(shown, state.viewing) : shown;
    // Somebody else may have archived a room or brought it back.
    if (shown.length !== state.rooms.length && archivedRooms.loaded.value) void cloudRooms.refreshArchived();
    updateState({ status: "ready", enabled: isEnabled, error: null, rooms: reuseUnchanged(state.rooms, seen) });
    setCloudRoomsEnabled(isEnabled);
  } catch (failure) {
    const problem = failure instanceof RoomsRequestError ? failure.problemKind("list") : "error";
    const error = reasonOf(failure);
    if (problem === "not-offered" || problem === "unavailable") {
      updateState({ status: problem, enabled: false, rooms: [], error });
      setCloudRoomsEnabled(false);
    } else updateState({ status: state.status === "ready" ? "ready" : "error", error });
  }
}

async function loadArchived(): Promise<ArchivedRooms> {
  const response = await fetchCloudRoomsApi("/archived").catch(() => {
    throw new Error(translate("rooms.loadError"));
  });
  const { rooms, missing } = archivedResponse.parse(response);
  const isOfMissingBot = ({ project_id }: RoomSummary) => missing.some(({ id }) => id === project_id);
  return { rooms: [...rooms, ...(archivedRooms.loaded.value?.rooms.filter(isOfMissingBot) ?? [])], missing };
}

function withoutUnread(rooms: readonly RoomSummary[], roomId: string | null): readonly RoomSummary[] {
  if (!rooms.some(({ room_id, unread }) => room_id === roomId && unread !== 0)) return rooms;
  return rooms.map((room) => (room.room_id === roomId ? { ...room, unread: 0 } : room));
}

function updateState(changes: Partial<CloudRoomsState>): void {
  const previous = state;
  state = { ...previous, ...changes };
  for (const listener of [...listeners]) listener(state, previous);
}
