/** Recognises the files that hold a team, and reduces each to what its preview shows. */
import { BACKUP_FORMAT, RECIPE_FORMAT, recipeLook } from "@shared/recipes/recipe";
import { readRecipeMarkdown } from "@shared/recipes/recipe-markdown";
import { withoutBidiControls } from "@shared/values/bidi-controls";
import { isRecord } from "@shared/values/is-record";
import { validateBackupFile } from "./backup-file";

const LEGACY_FORMAT = "opennibb.team";
const MAX_MEMBERS = 200;

type Json = Readonly<Record<string, unknown>>;

/** A bot as an import creates it. */
export interface TeamFileMember {
  readonly name: string;
  readonly title: string;
  readonly description: string;
  readonly color: string;
  readonly mascotBody: string;
  readonly mascotExpression: string;
}

interface TeamFileApp {
  readonly label: string;
  readonly optional: boolean;
}

interface Summary {
  /** The document that an import sends to the backend. */
  readonly manifest: Json;
  readonly name: string;
  readonly description: string;
  readonly members: readonly TeamFileMember[];
  readonly rooms: number;
  readonly playbooks: number;
  readonly routines: number;
  readonly apps: readonly TeamFileApp[];
}

interface BackupSummary extends Summary {
  readonly kind: "backup";
  readonly conversations: number;
  readonly archivedBots: number;
  readonly warnings: readonly string[];
}

/** The summary of a recipe. */
interface PackageSummary extends Summary {
  readonly kind: "package";
  /** The name of the bot that leads the team. */
  readonly chiefOfStaff?: string;
  readonly skills: readonly string[];
}

export type TeamFileSummary = BackupSummary | PackageSummary | (Summary & { readonly kind: "team" });

/** Accepts Markdown text or a parsed JSON value. Throws a user-facing error if it does not contain a team. */
export function parseTeamFile(value: unknown): TeamFileSummary {
  const document = typeof value === "string" ? parsePlaybookMarkdown(value) : value;
  if (!isRecord(document)) throw new Error("This file does not contain a team.");
  switch (document.format) {
    case BACKUP_FORMAT:
      return summarizeBackup(document);
    case RECIPE_FORMAT:
      return parsePlaybookPackage(document);
    case LEGACY_FORMAT:
      return summarizeLegacyTeam(document);
    default:
      throw new Error("This is not an OpenNibb backup, Tessary playbook or legacy team.");
  }
}

function parsePlaybookMarkdown(markdown: string): Json {
  const content = readRecipeMarkdown(markdown, {
    tooLarge: "This recipe is too large.",
    noFrontMatter: "This Markdown is missing its Tessary frontmatter.",
    invalidYaml: "This Markdown has invalid YAML frontmatter.",
    notMapping: "This Markdown is missing its Tessary blueprint.",
    unknownVersion: "This Tessary Markdown version is not supported.",
  });
  return { format: RECIPE_FORMAT, version: 1, package: content };
}

/** Checks only what the preview shows. The import validates the rest. */
function parsePlaybookPackage(document: Json): PackageSummary {
  const { version, package: content } = document;
  if (version !== 1) throw new Error(`Tessary playbook version ${version} is not supported.`);
  if (!isRecord(content)) throw new Error("This playbook is missing its team definition.");
  const name = requireName(content, "This playbook does not have a name.");
  const agents = listOf(content.agents);
  if (agents.length === 0) throw new Error("This playbook has no bots.");
  if (agents.length > MAX_MEMBERS) throw new Error("This playbook has too many bots.");
  const members = agents.map((agent, index) => readMember(agent, `Bot ${index + 1}`, index));
  const lead = agents.find((agent) => isRecord(agent) && !!agent.key && agent.key === content.chiefOfStaff);
  return {
    manifest: document,
    kind: "package",
    name,
    description: textOf(content.summary),
    members,
    rooms: listOf(content.rooms).length,
    playbooks: listOf(content.playbooks).length,
    routines: listOf(content.routines).length,
    apps: listOf(recordOf(content.requirements).apps).flatMap((app) =>
      isRecord(app) && typeof app.label === "string"
        ? { label: app.label.trim(), optional: app.optional === true }
        : [],
    ),
    ...(isRecord(lead) && { chiefOfStaff: String(lead.name) }),
    skills: listOf(recordOf(content.skills).entries).flatMap((skill) => textOf(recordOf(skill).name) || []),
  };
}

function summarizeBackup(document: Json): BackupSummary {
  const backup = validateBackupFile(document);
  const { bots, groups, routines, name, warnings } = backup;
  return {
    manifest: backup,
    kind: "backup",
    name,
    description: "",
    members: bots.map((bot, index) => readMember({ ...bot, appearance: bot }, bot.name, index)),
    rooms: groups.length,
    playbooks: bots.reduce((sum, { playbooks }) => sum + playbooks.length, 0),
    routines: routines.length,
    apps: [],
    conversations: [...bots, ...groups].reduce((sum, { tasks }) => sum + tasks.length, 0),
    archivedBots: bots.filter(({ hidden }) => hidden).length,
    warnings,
  };
}

function summarizeLegacyTeam(document: Json): TeamFileSummary {
  const { version, team } = document;
  if (version !== 1 && version !== 2) throw new Error(`Team file version ${version} is not supported.`);
  if (!isRecord(team)) throw new Error("This team file is missing its team definition.");
  const name = requireName(team, "This team does not have a name.");
  const members = listOf(team.members);
  if (members.length === 0) throw new Error("This team has no members.");
  if (members.length > MAX_MEMBERS) throw new Error("This team has too many members.");
  return {
    manifest: document,
    kind: "team",
    name,
    description: textOf(team.description),
    members: members.map((member, index) => readMember(member, `Team member ${index + 1}`, index)),
    rooms: version === 1 && typeof team.room === "object" && team.room !== null ? 1 : 0,
    playbooks: 0,
    routines: 0,
    apps: [],
  };
}

function readMember(entry: unknown, label: string, position: number): TeamFileMember {
  if (!isRecord(entry)) throw new Error(`${label} is invalid.`);
  const appearance = recordOf(entry.appearance);
  return {
    name: requireName(entry, `${label} does not have a name.`),
    title: textOf(entry.title),
    description: textOf(entry.title) || textOf(entry.description),
    ...recipeLook(appearance, position),
    mascotExpression: textOf(appearance.mascotExpression),
  };
}

function requireName({ name }: Json, refusal: string): string {
  const trimmed = textOf(name);
  if (!trimmed) throw new Error(refusal);
  return trimmed;
}

/** A trimmed string without bidi controls; empty for any value that is not a string. */
function textOf(value: unknown): string {
  return typeof value === "string" ? withoutBidiControls(value).trim() : "";
}

function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

function recordOf(value: unknown): Json {
  return isRecord(value) ? value : {};
}
