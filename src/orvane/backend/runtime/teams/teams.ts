import { z } from "zod";
import { currentIdentity } from "@/lib/session/identity";
import { readStored, writeStored } from "@/lib/storage/stored";
import { emitFrame } from "../../events/page-events";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { listBots } from "../bots/registry";
import { readBotPrefs, saveBotPrefs } from "../preferences/bot-preferences";

/**
 * A team is the name that its bots carry. Names of teams that were made or changed on this device are also kept by
 * themselves, so that a team lives on while nobody is in it.
 */
const STORAGE_KEY = "orvanebot.teams.v1";

const keptSchema = z.record(z.string(), z.array(z.string()).readonly());

/** Those of other devices first, then in the order in which they were made: that of the bots changes with each start. */
export function teamNames(): readonly string[] {
  const kept = keptNames();
  const carried = listBots().flatMap((bot) => teamOf(bot) || []);
  return [...new Set([...carried.filter((name) => !kept.includes(name)), ...kept])];
}

export function botsOfTeam(name: string): readonly BotRecord[] {
  return listBots().filter((bot) => teamOf(bot) === name);
}

/** Files a bot under a team, or under none. The caller tells the interface. */
export function moveToTeam(bot: BotRecord, name: string | undefined): void {
  keepTeams([teamOf(bot), name?.trim() ?? ""]);
  saveBotPrefs(botIdOf(bot), { section: name || undefined });
}

export function keepTeams(names: readonly string[]): void {
  const wanted = new Set([...keptNames(), ...names]);
  saveKeptNames([...teamNames(), ...names].filter((name) => wanted.has(name)));
}

export function renameKeptTeam(oldName: string, newName: string): void {
  saveKeptNames(keptNames().map((name) => (name === oldName ? newName : name)));
}

export function forgetTeam(name: string): void {
  saveKeptNames(keptNames().filter((kept) => kept !== name));
}

export function announceTeams(names = teamNames()): void {
  emitFrame({ kind: "sections", sections: names });
}

function teamOf(bot: BotRecord): string {
  return readBotPrefs(botIdOf(bot)).section?.trim() ?? "";
}

/** By person: several may sign in on one device. */
function keptNames(): readonly string[] {
  return readStored(STORAGE_KEY, keptSchema, {})[personId()] ?? [];
}

function saveKeptNames(names: readonly string[]): void {
  const kept = [...new Set(names)].filter((name) => name !== "");
  writeStored(STORAGE_KEY, { ...readStored(STORAGE_KEY, keptSchema, {}), [personId()]: kept });
}

function personId(): string {
  return currentIdentity()?.userId ?? "";
}
