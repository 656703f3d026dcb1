import type { Recipe, RecipeAgent, RecipeRoom } from "@shared/recipes/recipe";
import { BOT_FIELD_LIMITS } from "@/lib/bots/field-limits";

const GROUND_RULES = `
## Ground rules
Never send messages, publish content, spend money, delete data or turn on a schedule without the user's explicit approval for that action.`;

const HEADING = /^# .+\n\nYou are .+ team, installed from an Orvane recipe\.\n+/;
const TEAM_LIST = /^## Your team\n(?:- .+\n)+\n?/m;
/** The rules of one room, up to the next part that an import adds. */
const SHARED_RULES =
  /^## Shared rules \((.+)\)\n[\s\S]*?(?=^## (?:Shared rules \(|(?:Playbooks|Connections|Ground rules)$))/gm;

/**
 * Removes the parts that an earlier import has added, because the next import adds them again. Otherwise, the new bots'
 * instructions would also contain the names of the former bots and the former rules of their rooms.
 */
function ownInstructions(soul: string, rooms: readonly RecipeRoom[], existing: string): string {
  if (!HEADING.test(soul)) return soul;
  return soul
    .replace(HEADING, "")
    .replace(TEAM_LIST, "")
    .replace(SHARED_RULES, (rules, room) => (rooms.some(({ name }) => name === room) ? "" : rules))
    .replace(GROUND_RULES.trim(), "")
    .replace(separated(existing), "")
    .trimEnd();
}

/** Formats the instructions that a bot had before the import, to be appended to those of the recipe. */
function separated(existing: string): string {
  return existing.trim() && `\n\n---\n\n${existing.trim()}`;
}

/**
 * Combines a recipe bot's instructions with those that the bot already has. `names` contains the chosen bot names by
 * recipe key.
 */
export function recipeBotInstructions(
  recipe: Recipe,
  bot: RecipeAgent,
  names: ReadonlyMap<string, string>,
  existing: string,
): string {
  const name = names.get(bot.key) ?? bot.name;
  const nameWithTitle = (agent: RecipeAgent) =>
    `${names.get(agent.key) ?? agent.name}${agent.title ? ` — ${agent.title}` : ""}`;
  const teammates = recipe.agents.filter(({ key }) => key !== bot.key);
  const rooms = (recipe.rooms ?? []).filter(({ members, bulletin }) => bulletin && members.includes(bot.key));
  const playbooks = (recipe.playbooks ?? []).filter(({ key }) => bot.playbooks?.includes(key));
  const apps = recipe.requirements?.apps ?? [];

  const own = ownInstructions(bot.soul ?? "", rooms, existing);
  // An imported bot has its title as description, and its instructions already begin with the former description.
  const isDescribed = bot.description === bot.title || own.startsWith(bot.description ?? "");

  const lines = [
    `# ${nameWithTitle(bot)}`,
    "",
    `You are ${name}${bot.title ? `, the ${bot.title}` : ""} on the "${recipe.name}" team, installed from an Orvane recipe.`,
    ...(bot.description && !isDescribed ? ["", bot.description] : []),
    ...(own ? ["", own] : []),
    ...(teammates.length > 0 ? ["", "## Your team", ...teammates.map((agent) => `- ${nameWithTitle(agent)}`)] : []),
    ...rooms.flatMap((room) => ["", `## Shared rules (${room.name})`, room.bulletin]),
    ...(playbooks.length > 0 ? ["", "## Playbooks", "Follow the matching playbook when a request fits it."] : []),
    ...playbooks.flatMap((playbook) => [
      "",
      `### ${playbook.name}`,
      ...(playbook.triggers?.length ? [`Use for: ${playbook.triggers.join(", ")}.`] : []),
      playbook.instructions,
    ]),
    ...(apps.length > 0 ? ["", "## Connections"] : []),
    ...apps.map(
      ({ label, optional, reason }) => `- ${label}${optional ? " (optional)" : ""}${reason ? `: ${reason}` : ""}`,
    ),
    ...(apps.length > 0
      ? [
          "If a connection you need is missing, ask the user to connect it in Orvane. Never ask for pasted passwords or API keys.",
        ]
      : []),
  ];
  // Truncate only the other text, so that the ground rules are always included.
  const text = lines.join("\n").slice(0, BOT_FIELD_LIMITS.soul - GROUND_RULES.length - 1);
  return `${text}\n${GROUND_RULES}${separated(existing)}`;
}
