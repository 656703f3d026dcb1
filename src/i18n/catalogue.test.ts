import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { EN_MESSAGES, type MessageKey, type MessageTable } from "./en";
import { toolLabel } from "./en/tool-label";

type Family = MessageKey extends infer Key ? (Key extends `${infer Name}.${string}` ? Name : never) : never;

/** The number of keys in each family, and the placeholder names that its screens supply. */
const FAMILIES: Readonly<Record<Family, readonly [keys: number, placeholders: string]>> = {
  activity: [4, "name"],
  agentImport: [2, ""],
  announcer: [4, "ask name"],
  app: [6, ""],
  approval: [106, "action app count detail index key name requester target title tool"],
  approvalMode: [29, "mode provider"],
  approvalRules: [23, "choice name"],
  attach: [40, "count index name path"],
  attention: [5, "name status title"],
  avatar: [2, ""],
  backup: [36, "filename"],
  botAccess: [9, "name"],
  botProfile: [8, "name"],
  botSetup: [4, ""],
  browser: [2, ""],
  canvas: [31, "count name team"],
  chat: [
    208,
    "cached count elapsed export files folder fresh index keys name percent read seconds title tokens tools value window",
  ],
  chatView: [14, ""],
  common: [13, "reason"],
  companyBackup: [50, "count date done email organization total used"],
  composer: [114, "count detail hint index level name text"],
  computer: [212, "buildNumber minutes name problem session state usbDebugging"],
  computerAsk: [11, "capability commands name what"],
  connectors: [91, "account bot credits identity label left limit name plan service"],
  connectRequest: [8, "app host name"],
  deployments: [87, "bot count index name reason time url"],
  engines: [67, "count dimension message name version"],
  engineSetup: [80, "count mb name npm time"],
  faceToFace: [32, "name time"],
  folder: [33, "name title"],
  group: [1, "bots count"],
  ide: [7, ""],
  inspector: [15, "count"],
  keys: [52, "label models status"],
  kick: [6, ""],
  liveCall: [9, "lines minutes name"],
  marketplace: [59, "count name names reason shown total"],
  mcp: [61, "count key keys line name names state"],
  meeting: [6, ""],
  memoryNote: [2, ""],
  model: [56, "count model n name of price query"],
  needsYou: [8, "title"],
  newBot: [4, "error"],
  noEngines: [2, "app"],
  note: [11, "name time"],
  notification: [5, "name"],
  nudges: [15, ""],
  onboarding: [121, "app area areas color count current line name role total"],
  organization: [33, "count date"],
  orvaneClaude: [1, ""],
  peek: [5, ""],
  people: [27, "count domain turns"],
  phone: [157, "app count message name reference seconds title version"],
  place: [17, "place"],
  presence: [2, ""],
  question: [15, "answered count index name"],
  quick: [6, ""],
  recipes: [61, "count name reason"],
  remote: [118, "app count days email error hours index minutes name when"],
  rename: [5, "name"],
  responsibilities: [51, "count days goal name schedule time when"],
  room: [56, "count name"],
  rooms: [204, "bot count current error name names next seq time total"],
  routines: [159, "count date day name status time"],
  ruleNote: [15, "action model name"],
  runFooter: [7, "count time"],
  schedule: [59, "actual count date day duration max min position reason wanted"],
  search: [11, "query reason"],
  settings: [246, "bots count date field key message name names path percent query url version"],
  sidebar: [168, "bots connected count free groups members name percent position query recent text version"],
  signIns: [10, "error sites"],
  skills: [2, ""],
  starterBots: [12, ""],
  statusStrip: [4, "count"],
  steer: [6, ""],
  task: [39, "count input label name output query title"],
  team: [34, "count name"],
  teamImport: [2, "name"],
  teamMembers: [29, "count date email role"],
  thread: [4, "name"],
  threadScope: [13, "name"],
  today: [21, ""],
  toolDetail: [28, "count id name path pattern status x y"],
  toolLabel: [68, ""],
  usage: [68, "cached cap caption count input model name output percent spent"],
  video: [3, ""],
  vm: [164, "alias code count destination detail driver host id image max name path reason runtime state subject"],
  voice: [16, ""],
  window: [10, "names"],
  workspaces: [39, "domain slug turns"],
};

test("every family has the expected number of keys and the expected placeholders", () => {
  const found = Object.keys(FAMILIES).map((family) => {
    const texts = keysOf(EN_MESSAGES).flatMap((key) => (key.startsWith(`${family}.`) ? [EN_MESSAGES[key]] : []));
    const names = texts.flatMap((text) => Array.from(text.matchAll(/\{(\w+)\}/g), ([, name]) => name));
    return [family, [texts.length, [...new Set(names)].sort().join(" ")]];
  });
  expect(Object.fromEntries(found)).toEqual(FAMILIES);
});

test("every label of a known tool is in the catalogue, so that the page can translate it", () => {
  const code = ["describe-tool-call.ts", "describe-zoravar-call.ts"].map((file) =>
    readFileSync(`src/orvane/backend/runtime/projection/tools/${file}`, "utf8"),
  );
  const labels = Array.from(
    code.join("").matchAll(/(?:label: |searched\(|\? |: )"(\p{Lu}[^"]+|⚡[^"]+)"/gu),
    ([, label]) => label,
  );
  const known: readonly (string | undefined)[] = Object.values(toolLabel);
  expect(labels.length).toBeGreaterThan(50);
  expect(labels.filter((label) => !known.includes(label))).toEqual([]);
});

test("only texts that are joined to another text have leading or trailing whitespace", () => {
  expect(keysOf(EN_MESSAGES).filter((key) => /^\s|\s$/.test(EN_MESSAGES[key]))).toEqual([
    "keys.vps.descBefore",
    "keys.vps.descAfter",
    "settings.profiles.confirmOneBot",
    "settings.profiles.confirmManyBots",
  ]);
});

test("every text is one plain line", () => {
  const unfit = /^\s*$|[\n\r\t]|\.\.\.|<\/?[a-z][^>]*>|&[a-z]+;/i;
  expect(keysOf(EN_MESSAGES).filter((key) => unfit.test(EN_MESSAGES[key]))).toEqual([]);
});

function keysOf(table: MessageTable): MessageKey[] {
  return Object.keys(table) as MessageKey[];
}
