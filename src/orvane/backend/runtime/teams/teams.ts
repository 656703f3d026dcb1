import { z } from "zod";
import { currentIdentity } from "@/lib/session/identity";
import { createKeyListeners } from "@/lib/storage/key-listeners";
import { readStored, writeStored } from "@/lib/storage/stored";
import { emitFrame } from "../../events/page-events";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { listBots } from "../bots/registry";
import { listRooms, onRoomsReplaced } from "../group-chats/group-chat-list";
import { onPreferencesReplaced, readAllPreferences, readBotPrefs, saveBotPrefs } from "../preferences/bot-preferences";

/**
 * A team is just a name in its bots' `section` preference. Names of teams created or edited on this device are also
 * stored separately, so that an empty team does not disappear.
 */
const STORAGE_KEY = "orvanebot.teams.v1";

const storedSchema = z.record(z.string(), z.array(z.string()).readonly());

/**
 * All team names: those from other devices first, then local ones in creation order. The bots' order is not used for
 * local teams because it changes between start-ups.
 */
export function teamNames(): readonly string[] {
  const kept = storedNames();
  const ofRooms = listRooms().flatMap(({ section }) => section?.trim() || []);
  const carried = [...listBots().flatMap((bot) => teamOf(bot) || []), ...ofRooms];
  return [...new Set([...carried.filter((name) => !kept.includes(name)), ...kept])];
}

export function botsOfTeam(name: string): readonly BotRecord[] {
  return listBots().filter((bot) => teamOf(bot) === name);
}

/** Moves a bot to a team, or to none if `name` is undefined. The caller must emit the frames. */
export function moveToTeam(bot: BotRecord, name: string | undefined): void {
  storeTeams([teamOf(bot), name?.trim() ?? ""]);
  saveBotPrefs(botIdOf(bot), { section: name || undefined });
}

export function storeTeams(names: readonly string[]): void {
  const wanted = new Set([...storedNames(), ...names]);
  saveStoredNames([...teamNames(), ...names].filter((name) => wanted.has(name)));
}

export function renameStoredTeam(oldName: string, newName: string): void {
  saveStoredNames(storedNames().map((name) => (name === oldName ? newName : name)));
}

export function removeStoredTeam(name: string): void {
  saveStoredNames(storedNames().filter((kept) => kept !== name));
}

/**
 * Applies changes from another device, and forgets the teams that they leave empty: the other device has renamed or
 * deleted them.
 */
export function applyToTeams(applyChanges: () => void): void {
  const before = namesInUse();
  applyChanges();
  const after = namesInUse();
  const stored = storedNames();
  const kept = stored.filter((name) => after.has(name) || !before.has(name));
  if (kept.length === stored.length) return;
  saveStoredNames(kept);
  emitTeamsFrame();
}

/** The teams of bots and group chats. Reads the preferences, because the bots may not have loaded yet. */
function namesInUse(): ReadonlySet<string | undefined> {
  const ofBots = Object.keys(readAllPreferences()).map((botId) => readBotPrefs(botId).section);
  const ofRooms = listRooms().map(({ section }) => section);
  return new Set([...ofBots, ...ofRooms].map((name) => name?.trim()));
}

export function emitTeamsFrame(names = teamNames()): void {
  emitFrame({ kind: "sections", sections: names });
}

/**
 * Emits the team names after another window or device has changed them. Otherwise, a team that was renamed or deleted
 * there would stay in this window's lists, empty. Returns a function that stops it.
 */
export function followTeams(): () => void {
  const emitTeams = () => emitTeamsFrame();
  const stops = [
    createKeyListeners(STORAGE_KEY).watch(emitTeams),
    onPreferencesReplaced(emitTeams),
    onRoomsReplaced(emitTeams),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function teamOf(bot: BotRecord): string {
  return readBotPrefs(botIdOf(bot)).section?.trim() ?? "";
}

/** The stored team names. They are per user, because several users may sign in on one device. */
function storedNames(): readonly string[] {
  return readStored(STORAGE_KEY, storedSchema, {})[currentUserId()] ?? [];
}

function saveStoredNames(names: readonly string[]): void {
  const kept = [...new Set(names)].filter((name) => name !== "");
  writeStored(STORAGE_KEY, { ...readStored(STORAGE_KEY, storedSchema, {}), [currentUserId()]: kept });
}

function currentUserId(): string {
  return currentIdentity()?.userId ?? "";
}
