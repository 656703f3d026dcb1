/**
 * A recipe is a team of bots to share: their instructions and looks, rooms, routines, playbooks and the apps they need.
 * It is written as YAML front matter of a Markdown file, or as a JSON document.
 */
import { z } from "zod";
import { MASCOT_BODY_NAMES, MASCOT_COLOR_NAMES } from "../bots/appearance";
import { withoutBidiControls } from "../values/bidi-controls";
import { isRecord } from "../values/is-record";
import { readRecipeMarkdown } from "./recipe-markdown";

export const RECIPE_FORMAT = "opennibb.package";
export const BACKUP_FORMAT = "opennibb.backup";
export const RECIPE_COLORS = MASCOT_COLOR_NAMES;

const requiredText = (maximum: number) => z.string().overwrite(withoutBidiControls).trim().min(1).max(maximum);
const optionalText = (maximum: number) => z.string().trim().max(maximum).optional();
const key = z
  .string()
  .trim()
  .regex(/^[a-z0-9][a-z0-9-]{0,63}$/, "must be a lowercase key");
const time = z.string().regex(/^(?:[01]\d|2[0-3]):[0-5]\d$/, "must be HH:MM");
const weekdays = z.array(z.int().min(0).max(6)).min(1).max(7).optional();

const app = z.object({
  slug: requiredText(80),
  label: requiredText(100),
  reason: optionalText(240),
  optional: z.boolean().optional(),
});

const agent = z.object({
  key,
  name: requiredText(100),
  title: optionalText(200),
  description: optionalText(4000),
  soul: optionalText(24_000),
  appearance: z
    .object({
      color: z.enum(RECIPE_COLORS).optional(),
      mascotExpression: optionalText(40),
      /** An unknown body comes from a newer version of the app. The bot then gets its default body. */
      mascotBody: z.enum(MASCOT_BODY_NAMES).optional().catch(undefined),
    })
    .optional(),
  playbooks: z.array(key).max(40).optional(),
});

const room = z.object({
  key,
  name: requiredText(100),
  members: z.array(key).min(1).max(12),
  /** The shared instructions that every member of the room receives. */
  bulletin: optionalText(12_000),
  defaultResponder: z
    .discriminatedUnion("kind", [
      z.object({ kind: z.literal("agent"), agent: key }),
      z.object({ kind: z.literal("everyone") }),
      z.object({ kind: z.literal("mentions") }),
    ])
    .optional(),
});

const routine = z.object({
  key,
  name: requiredText(80),
  agent: key,
  prompt: requiredText(20_000),
  schedule: z.discriminatedUnion("type", [
    z.object({ type: z.literal("daily"), time, weekdays }),
    z.object({
      type: z.literal("interval"),
      everyMinutes: z.int().min(15).max(1440),
      weekdays,
      window: z.object({ start: time, end: time }).optional(),
    }),
  ]),
  durationMinutes: z.int().min(5).max(240).optional(),
  /** Always false: imported routines are paused until the user turns them on. */
  enabledAfterInstall: z.literal(false).optional(),
});

const playbook = z.object({
  key,
  name: requiredText(100),
  summary: optionalText(300),
  triggers: z.array(requiredText(100)).max(30).optional(),
  instructions: requiredText(24_000),
});

export const RECIPE_SCHEMA = z
  .object({
    id: requiredText(80).regex(/^[a-z0-9][a-z0-9-]*$/, "must be a lowercase slug"),
    release: optionalText(30),
    name: requiredText(100),
    tagline: optionalText(200),
    summary: optionalText(2000),
    category: optionalText(80),
    author: z.object({ name: requiredText(100), url: optionalText(500) }).optional(),
    outcomes: z.array(requiredText(240)).max(12).optional(),
    setupMinutes: z.int().min(1).max(240).optional(),
    requirements: z.object({ apps: z.array(app).max(30).default([]) }).optional(),
    agents: z.array(agent).min(1).max(12),
    /** The key of the bot that leads the team. */
    chiefOfStaff: key.optional(),
    rooms: z.array(room).max(6).optional(),
    routines: z.array(routine).max(20).optional(),
    playbooks: z.array(playbook).max(40).optional(),
  })
  .superRefine(checkReferences);

export type Recipe = z.infer<typeof RECIPE_SCHEMA>;
export type RecipeAgent = Recipe["agents"][number];
export type RecipeRoom = NonNullable<Recipe["rooms"]>[number];
export type RecipeRoutine = NonNullable<Recipe["routines"]>[number];

/**
 * Returns the colour and body of a recipe's bot. Missing values are chosen by the bot's position in the recipe, so that
 * the preview shows the bots exactly as the import creates them.
 */
export function recipeLook(appearance: { readonly color?: unknown; readonly mascotBody?: unknown }, position: number) {
  return {
    color: chosenOrByPosition(position, MASCOT_COLOR_NAMES, appearance.color),
    mascotBody: chosenOrByPosition(position, MASCOT_BODY_NAMES, appearance.mascotBody),
  };
}

function chosenOrByPosition<Name extends string>(
  position: number,
  names: readonly [Name, ...Name[]],
  chosen: unknown,
): Name {
  return names.find((name) => name === chosen) ?? names[position % names.length] ?? names[0];
}

/**
 * Parses a Markdown text or a JSON document. If it is not a valid recipe, throws an error whose message can be shown to
 * the user.
 */
export function parseRecipe(input: unknown): Recipe {
  const result = RECIPE_SCHEMA.safeParse(typeof input === "string" ? parseRecipeMarkdown(input) : unwrapRecipe(input));
  if (result.success) return result.data;
  const [problem] = result.error.issues;
  const path = problem?.path.join(".");
  const message = problem?.message || "unknown problem";
  throw new Error(`This recipe is invalid — ${path ? `${path}: ` : ""}${message}.`);
}

/** Returns the recipe in a Markdown text, not yet validated. */
export function parseRecipeMarkdown(markdown: string): Readonly<Record<string, unknown>> {
  return readRecipeMarkdown(markdown, {
    tooLarge: "This recipe is too large.",
    noFrontMatter: "This Markdown is missing its recipe frontmatter.",
    invalidYaml: "This recipe has invalid YAML frontmatter.",
    notMapping: "This Markdown is missing its recipe.",
    unknownVersion: "This recipe format version is not supported.",
  });
}

function unwrapRecipe(document: unknown): unknown {
  const { format, version, package: content } = isRecord(document) ? document : {};
  if (format === BACKUP_FORMAT) {
    throw new Error("Backups from the self-hosted app can't be restored on Orvane. Import a recipe instead.");
  }
  if (format !== RECIPE_FORMAT) throw new Error("This is not a bot recipe.");
  if (version !== 1) throw new Error(`Recipe version ${version} is not supported.`);
  return content;
}

interface References {
  readonly agents: readonly RecipeAgent[];
  readonly chiefOfStaff?: string | undefined;
  readonly rooms?: readonly RecipeRoom[] | undefined;
  readonly routines?: readonly RecipeRoutine[] | undefined;
  readonly playbooks?: readonly { readonly key: string }[] | undefined;
}

function checkReferences(recipe: References, context: z.RefinementCtx): void {
  const { agents, chiefOfStaff, rooms = [], routines = [], playbooks = [] } = recipe;
  const addIssue = (message: string, path: (string | number)[]) => context.addIssue({ code: "custom", message, path });
  const bots = new Set(agents.map((bot) => bot.key));
  const playbookKeys = new Set(playbooks.map((entry) => entry.key));
  const checkBot = (name: string | undefined, ...path: (string | number)[]) => {
    if (name !== undefined && !bots.has(name)) addIssue(`names an unknown bot "${name}"`, path);
  };

  if (bots.size < agents.length) addIssue("two bots share a key", ["agents"]);
  for (const [index, bot] of agents.entries()) {
    for (const [position, name] of (bot.playbooks ?? []).entries()) {
      if (playbookKeys.has(name)) continue;
      addIssue(`names an unknown playbook "${name}"`, ["agents", index, "playbooks", position]);
    }
  }
  checkBot(chiefOfStaff, "chiefOfStaff");
  for (const [index, { members, defaultResponder }] of rooms.entries()) {
    for (const [position, name] of members.entries()) checkBot(name, "rooms", index, "members", position);
    if (defaultResponder?.kind === "agent") {
      checkBot(defaultResponder.agent, "rooms", index, "defaultResponder", "agent");
    }
  }
  for (const [index, entry] of routines.entries()) checkBot(entry.agent, "routines", index, "agent");
}
