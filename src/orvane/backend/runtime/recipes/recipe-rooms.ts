import type { Recipe, RecipeRoom } from "@shared/recipes/recipe";
import {
  type CloudRoom,
  cloudRoomSchema,
  isGroupChatRoom,
  type RoomSummary,
  roomLeadSessionId,
} from "@shared/rooms/cloud-rooms";
import type { RoomResponder } from "@shared/rooms/responders";
import { toRoomSlug } from "@shared/rooms/room-slug";
import { translate } from "@/lib/language/translate";
import { showError } from "@/lib/notices/notices";
import { undefinedIfForbidden } from "../../platform/not-found";
import { callLocalRoute, createByLocalRoute } from "../../router/call-local-route";

/** The ids and names of the bots created for a recipe, by recipe key. */
export interface RecipeBots {
  readonly ids: ReadonlyMap<string, string>;
  readonly names: ReadonlyMap<string, string>;
}

/** A created cloud room, in the form that the UI needs to open it. */
export interface CreatedCloudRoom {
  readonly projectId: string;
  readonly roomId: string;
  readonly thread: null;
}

interface CreationResponse {
  readonly room: { readonly room_id: string };
  readonly seatProblems: readonly { readonly name: string; readonly error: string }[];
}

/**
 * Creates the recipe's rooms on the platform. Each is added to `created` immediately, so that the caller can archive it
 * after a failure. Returns the names of the rooms that were skipped because their bots do not support rooms.
 */
export async function importRecipeRooms(
  recipe: Recipe,
  bots: RecipeBots,
  created: CreatedCloudRoom[],
): Promise<readonly string[]> {
  const rooms = recipe.rooms ?? [];
  const enabled = await enableRooms(rooms, bots);
  const skipped: string[] = [];
  for (const room of rooms) {
    const members = idsOf(bots, room.members);
    const ownerId = idsOf(bots, [defaultResponderKey(room) ?? room.members[0] ?? ""])[0];
    if (!ownerId || ![ownerId, ...members].every((id) => enabled.has(id))) skipped.push(room.name);
    else await createRoom(room, { ownerId, members, bots }, created);
  }
  return skipped;
}

async function enableRooms(rooms: readonly RecipeRoom[], bots: RecipeBots): Promise<ReadonlySet<string>> {
  const keys = rooms.flatMap((room) => [...room.members, defaultResponderKey(room) ?? []].flat());
  try {
    const botIds = [...new Set(idsOf(bots, keys))];
    const { enabled } = await callLocalRoute<{ enabled: string[] }>("POST", "/api/cloud-rooms/features", { botIds });
    return new Set(enabled);
  } catch {
    console.warn("[orvane recipes] Rooms could not be turned on for the new bots; their rooms are left to create");
    return new Set();
  }
}

interface RoomPlan {
  readonly ownerId: string;
  readonly members: readonly string[];
  readonly bots: RecipeBots;
}

async function createRoom(
  room: RecipeRoom,
  { ownerId, members, bots }: RoomPlan,
  created: CreatedCloudRoom[],
): Promise<void> {
  const name = toRoomSlug(room.name) || "team";
  const botIds = members.includes(ownerId) ? members : [ownerId, ...members];
  const owned = `/api/cloud-rooms/${encodeURIComponent(ownerId)}`;
  const { room: made, seatProblems } = await createByLocalRoute<CreationResponse>(owned, { name, botIds });
  created.push({ projectId: ownerId, roomId: made.room_id, thread: null });
  for (const problem of seatProblems) {
    showError(translate("rooms.seatFailed", problem), { title: `#${name}`, shownMs: Number.POSITIVE_INFINITY });
  }

  const path = `${owned}/${encodeURIComponent(made.room_id)}`;
  const seats = liveSeats(await readCloudRoom(path));
  const ownerSeat = defaultResponderKey(room) && seats.find(({ botId }) => botId === ownerId);
  const responder = ownerSeat
    ? { kind: "member", sessionId: ownerSeat.sessionId }
    : { kind: room.defaultResponder?.kind === "everyone" ? "everyone" : "mentions" };
  for (const { botId, sessionId } of seats) {
    const key = [...bots.ids].find(([, id]) => id === botId)?.[0] ?? "";
    const botName = bots.names.get(key);
    if (!botName) continue;
    await callLocalRoute("PATCH", `${path}/sessions/${encodeURIComponent(sessionId)}`, { name: botName }).catch(() =>
      console.warn(`[orvane recipes] ${botName} keeps its default name in #${name}`),
    );
  }
  await callLocalRoute("PATCH", path, { responder, ...(room.bulletin && { instructions: room.bulletin }) });
}

export interface TeamRoom {
  readonly name: string;
  readonly memberIds: readonly string[];
  readonly bulletin?: string | undefined;
  readonly defaultResponder: RoomResponder;
}

/** Loads the cloud rooms that belong to these bots, except those that the user may no longer read. */
export async function snapshotCloudRooms(botIds: readonly string[]): Promise<readonly TeamRoom[]> {
  const found: TeamRoom[] = [];
  const { rooms } = await callLocalRoute<{ rooms: readonly RoomSummary[] }>("GET", "/api/cloud-rooms");
  for (const { project_id: projectId, room_id: roomId } of rooms.filter((room) => botIds.includes(room.project_id))) {
    const path = `/api/cloud-rooms/${encodeURIComponent(projectId)}/${encodeURIComponent(roomId)}`;
    const room = await readCloudRoom(path).catch(undefinedIfForbidden);
    if (!room || room.archived_at) continue;
    const memberIds = [...new Set(liveSeats(room).map(({ botId }) => botId))];
    const defaultResponder = responderOf(room);
    found.push({ name: room.name, memberIds, bulletin: room.instructions ?? undefined, defaultResponder });
  }
  return found;
}

/** Who answers messages without mentions. In a plain room, nobody does. */
function responderOf(room: CloudRoom): RoomResponder {
  if (!isGroupChatRoom(room)) return { kind: "mentions" };
  const leadId = roomLeadSessionId(room);
  const lead = liveSeats(room).find(({ sessionId }) => sessionId === leadId);
  if (lead) return { kind: "member", botId: lead.botId };
  return { kind: room.responder?.kind === "everyone" ? "everyone" : "mentions" };
}

async function readCloudRoom(path: string): Promise<CloudRoom> {
  const { room } = await callLocalRoute<{ room: unknown }>("GET", path);
  return cloudRoomSchema.parse(room);
}

function liveSeats({ members }: CloudRoom): readonly { readonly botId: string; readonly sessionId: string }[] {
  return members.flatMap(({ kind, deleted, session_id: sessionId, project_id: botId }) =>
    kind === "session" && !deleted && sessionId && botId ? { botId, sessionId } : [],
  );
}

/** The key of the bot that responds by default, if the room names one. */
function defaultResponderKey({ defaultResponder }: RecipeRoom): string | undefined {
  return defaultResponder?.kind === "agent" ? defaultResponder.agent : undefined;
}

function idsOf({ ids }: RecipeBots, keys: readonly string[]): string[] {
  return keys.flatMap((key) => ids.get(key) ?? []);
}
