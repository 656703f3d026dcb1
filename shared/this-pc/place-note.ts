import { COMPUTER_CONNECTOR_SLUG } from "./connector";

const WRITTEN_ELSEWHERE = "The person is writing from another device";

/** The lines before a user's message that tell the agent where the thread works. `parsePlaceNote` parses them. */
export const PLACE_LINES = {
  workingFolder: (folder: string) => `Working folder on that computer: ${folder}`,
  computer: (tunnelId: string) => `Always pass "computer": "${tunnelId}".`,
  status: (folder: string, tunnelId: string, thread: string) =>
    `working folder ${folder || "(none)"}; connector \`${COMPUTER_CONNECTOR_SLUG}\`, computer "${tunnelId}", thread "${thread}".`,
  otherComputer: (name: string, folder: string) =>
    `[This PC] This thread works on ${name}${folder && ` in the folder ${folder}`}. ${WRITTEN_ELSEWHERE}`,
  otherComputerCall: (tunnelId: string) => `zoravar.cua.call {computer: "${tunnelId}", tool, args}`,
  cloud: "[Where this thread works: CLOUD]",
} as const;

/** The place where a thread works, as parsed from its note. */
export type NotedPlace = { readonly target: "cloud" } | NotedComputer;

export interface NotedComputer {
  readonly target: "computer";
  readonly tunnelId: string;
  /** The path of the thread's folder; empty if the note contains none. */
  readonly folder: string;
}

const STATUS = new RegExp(`working folder (.*?); connector \`${COMPUTER_CONNECTOR_SLUG}\`, computer "([^"]*)"`);
const FOLDER = /^Working folder on that computer: (.+)$/m;
const COMPUTER = /^.*Always pass "computer": "([^"]*)"/m;
const OTHER_FOLDER = /^\[This PC\] This thread works on .*? in the folder (.+)\. The person is writing from another/m;
const OTHER_COMPUTER = /zoravar\.cua\.call \{computer: "([^"]*)", tool, args\}/;

/** Parses the note before a user's message. Returns undefined if it does not contain the thread's place. */
export function parsePlaceNote(note: string): NotedPlace | undefined {
  if (note.includes(PLACE_LINES.cloud)) return { target: "cloud" };
  const [, statusFolder, statusTunnel] = STATUS.exec(note) ?? [];
  const tunnelId = statusTunnel ?? COMPUTER.exec(note)?.[1] ?? OTHER_COMPUTER.exec(note)?.[1];
  if (!tunnelId) return undefined;
  const folder = statusFolder ?? FOLDER.exec(note)?.[1] ?? OTHER_FOLDER.exec(note)?.[1] ?? "";
  return { target: "computer", tunnelId, folder: folder === "(none)" ? "" : folder };
}

/**
 * Whether this note belongs to a message that the user wrote on another device than the thread's computer. Messages of
 * routines, webhooks and other bots have no such note.
 */
export function isWrittenElsewhere(note: string): boolean {
  return note.startsWith("[This PC]") && note.includes(WRITTEN_ELSEWHERE);
}
