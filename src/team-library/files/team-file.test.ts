import { expect, test } from "vitest";
import { parseTeamFile } from "./team-file";

type Fields = Record<string, unknown>;

const message = (id: string, fields: Fields = {}) => ({ id, role: "user", text: "", at: 0, parentId: null, ...fields });
const task = (fields: Fields = {}) => ({
  ...{ key: "t", title: "", createdAt: 0, activeLeafId: null, messages: [] },
  ...fields,
});
const owner = { activeTask: "t", tasks: [task()] };
const bot = (key: string, fields: Fields = {}) => ({
  ...{ key, name: ` ${key} `, title: "", description: "", color: "teal", chiefOfStaff: false, hidden: false },
  ...{ playbooks: [], ...owner, ...fields },
});
const room = (fields: Fields = {}) => ({
  ...{ key: "r", name: "R", memberIds: ["a"], dm: false, bulletin: "", defaultResponder: { kind: "everyone" } },
  ...{ ...owner, ...fields },
});
const routine = (fields: Fields = {}) => ({
  ...{ name: "R", prompt: "Go", target: "bot", botId: "a", runOn: "cloud", durationMinutes: 5 },
  ...{ schedule: { type: "once", at: 0 }, ...fields },
});
const backup = (fields: Fields = {}) => ({
  ...{ format: "opennibb.backup", version: 1, name: "All", exportedAt: 0, groups: [], routines: [] },
  ...{ bots: [bot("a"), bot("b")], ...fields },
});
const backupOf = (messages: readonly object[], activeLeafId: string | null = null) =>
  backup({ bots: [bot("a", { tasks: [task({ messages, activeLeafId })] })] });

test("a backup is summarised with its archived bots, and comes back without unknown fields", () => {
  const messages = [message("1", { replyToId: "2", extra: 1 }), message("2", { parentId: "1" }), message("3")];
  const summary = parseTeamFile(
    backup({
      bots: [bot("a", { tasks: [task({ messages })] }), bot("b", { hidden: true })],
      groups: [room({ memberIds: ["b", "a"], dm: true }), room({ key: "empty", memberIds: [] })],
      extra: 1,
    }),
  );
  expect(summary).toMatchObject({
    ...{ kind: "backup", name: "All", rooms: 2, conversations: 4, archivedBots: 1, warnings: [] },
    members: [{ name: "a" }, { name: "b" }],
  });
  expect(JSON.stringify(summary.manifest)).not.toContain("extra");
});

const lead = { chiefOfStaff: true };

test.each([
  [backup({ name: " " }), "name: "],
  [backup({ bots: [bot("a", { soul: "語".repeat(8001) })] }), "bots.0.soul: standing instructions must be at most"],
  [backup({ bots: [bot("a"), bot("a")] }), "duplicate bot key"],
  [backup({ bots: [bot("a", { ...lead, hidden: true })] }), "a section must have at most one visible Chief of Staff"],
  [
    backup({ bots: [bot("a", lead), bot("b", { ...lead, section: " " })] }),
    "a section must have at most one visible Chief of Staff",
  ],
  [backup({ groups: [room({ memberIds: ["x", "x"] })] }), "unknown room member"],
  [backup({ groups: [room({ memberIds: ["a", "a"] })] }), "duplicate room member"],
  [backup({ groups: [room({ defaultResponder: { kind: "member", botId: "b" } })] }), "room responder is not a member"],
  [backup({ groups: [room({ dm: true })] }), "invalid direct-message room"],
  [backup({ routines: [routine({ botId: "x" })] }), "unknown routine bot"],
  [backup({ routines: [routine({ target: "room-goal" })] }), "room goals must run on this computer"],
  [backup({ routines: [routine({ target: "room-goal", runOn: "nibb" })] }), "unknown routine room or coordinator"],
  [backup({ bots: [bot("a", { activeTask: "x" })] }), "unknown active task"],
  [backupOf([message("1", { parentId: "2" }), message("2")]), "invalid conversation branch"],
  [backupOf([message("1", { replyToId: "x" })]), "unknown reply"],
  [backupOf([message("1"), message("1")]), "duplicate message key"],
  [backupOf([message("1")], "x"), "unknown conversation head"],
])("an invalid backup is refused, case %#", (value, reason) => {
  expect(() => parseTeamFile(value)).toThrow(`Invalid backup: ${reason}`);
});

const recipe = (fields: Fields) => ({ format: "opennibb.package", version: 1, package: { name: "P", ...fields } });
const team = (fields: Fields, version = 1) => ({ format: "opennibb.team", version, team: { name: "T", ...fields } });
const members = [{ name: " A\u202enn ", title: 7, key: "ann" }];

test("a recipe's summary leaves out what the preview cannot show", () => {
  const requirements = { apps: [{ label: " Mail ", optional: "yes" }, { slug: "x" }] };
  const skills = { entries: [{ name: " s " }, { name: " " }, 7] };
  const content = { agents: members, chiefOfStaff: "ann", requirements, skills, rooms: [1, 2], summary: " S " };
  expect(parseTeamFile(recipe(content))).toMatchObject({
    ...{ kind: "package", description: "S", rooms: 2, playbooks: 0, chiefOfStaff: " A\u202enn ", skills: ["s"] },
    members: [{ name: "Ann", title: "" }],
    apps: [{ label: "Mail", optional: false }],
  });
  expect(parseTeamFile(recipe({ agents: members, chiefOfStaff: "bo" }))).not.toHaveProperty("chiefOfStaff");
});

test.each([
  [[], "This file does not contain a team."],
  [{ format: "x" }, "This is not an OpenNibb backup, Tessary playbook or legacy team."],
  ["---\ntessary: 2\n---", "This Tessary Markdown version is not supported."],
  [{ ...recipe({}), version: "1.5" }, "Tessary playbook version 1.5 is not supported."],
  [recipe({ name: " " }), "This playbook does not have a name."],
  [recipe({ agents: [] }), "This playbook has no bots."],
  [recipe({ agents: Array(201).fill(members[0]) }), "This playbook has too many bots."],
  [recipe({ agents: [members[0], {}] }), "Bot 2 does not have a name."],
  [{ format: "opennibb.team" }, "Team file version undefined is not supported."],
  [team({ members: [] }), "This team has no members."],
  [team({ members: [null] }), "Team member 1 is invalid."],
])("%.60j is refused: %s", (value, reason) => {
  expect(() => parseTeamFile(value)).toThrow(reason);
});

test.each([
  [1, 1],
  [2, 0],
])("a legacy team of version %i has %i rooms", (version, rooms) => {
  expect(parseTeamFile(team({ members, room: {} }, version))).toMatchObject({ kind: "team", rooms });
});
