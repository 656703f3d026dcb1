import { isRecord } from "@shared/values/is-record";
import { readStored, removeStored, writeStored } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";

/** The ids with which the shell can continue a chat. */
export interface DesignChatSession {
  readonly engine: string;
  readonly id: string;
  /** The model and thinking level that the chat works with. Missing in older records. */
  readonly model?: string | undefined;
  readonly thinking?: string | undefined;
}

/** The chat that last worked on a board. */
export interface BoardChat extends DesignChatSession {
  /** Whether the agent works without asking in this chat. */
  readonly auto: boolean;
}

const folderKey = (folder: string): StoredKey => `orvane.design.session.v2:${folder}`;
const boardsKey = (folder: string): StoredKey => `orvane.design.boardchats.v1:${folder}`;

/** Returns the chat that the next prompt in this folder continues. */
export function readFolderChat(folder: string): DesignChatSession | null {
  return readStored<DesignChatSession | null>(folderKey(folder), toChat, null);
}

export function storeFolderChat(folder: string, chat: DesignChatSession | null): void {
  if (chat) writeStored(folderKey(folder), chat);
  else removeStored(folderKey(folder));
}

/** Returns the chat that last worked on each board, by board id. */
export function readBoardChats(folder: string): ReadonlyMap<string, BoardChat> {
  return readStored(boardsKey(folder), toBoardChats, new Map());
}

export function storeBoardChats(folder: string, boards: readonly string[], chat: BoardChat): void {
  const chats = new Map(readBoardChats(folder));
  for (const board of boards) chats.set(board, chat);
  writeStored(boardsKey(folder), Object.fromEntries(chats));
}

/** Updates a chat for all boards that it last worked on. */
export function updateBoardChat(folder: string, chat: BoardChat): void {
  const boards = [...readBoardChats(folder)].flatMap(([board, each]) => (isSameChat(each, chat) ? [board] : []));
  if (boards.length > 0) storeBoardChats(folder, boards, chat);
}

export function isSameChat(one: DesignChatSession | null, other: DesignChatSession | null): boolean {
  return one?.engine === other?.engine && one?.id === other?.id;
}

function toBoardChats(value: unknown): ReadonlyMap<string, BoardChat> | undefined {
  if (!isRecord(value)) return undefined;
  return new Map(
    Object.entries(value).flatMap(([board, entry]): [string, BoardChat][] => {
      const chat = toChat(entry);
      return chat ? [[board, { ...chat, auto: isRecord(entry) && entry.auto === true }]] : [];
    }),
  );
}

function toChat(value: unknown): DesignChatSession | undefined {
  if (!isRecord(value) || typeof value.engine !== "string" || typeof value.id !== "string") return undefined;
  const { engine, id, model, thinking } = value;
  return {
    engine,
    id,
    ...(typeof model === "string" && { model }),
    ...(typeof thinking === "string" && { thinking }),
  };
}
