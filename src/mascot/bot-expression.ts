import { lastVisibleMessage } from "@/lib/conversation/last-visible-message";
import type { Bot } from "@/lib/records/bot";
import { type MascotState, normalizeExpression } from "./states";

/** The bot fields that determine its expression. `messages` are those of the thread being viewed. */
export type ExpressiveBot = Pick<Bot, "name"> &
  Partial<Pick<Bot, "title" | "description" | "mascotExpression" | "busy" | "activity" | "unread" | "messages">>;

/** A bot's default expression, chosen by whole-word keywords in its name, title and description. */
const CHARACTERS: readonly (readonly [words: RegExp, state: MascotState])[] = [
  [/\b(?:code|coding|developer|development|engineer|engineering|build|debug|program|software)\b/, "working"],
  [/\b(?:research|researcher|search|investigate|strategy|strategist|study|learn|knowledge)\b/, "searching"],
  [/\b(?:marketing|growth|launch|campaign|social|sales|outreach|brand)\b/, "excited"],
  [/\b(?:overnight|night|background|async|queue|batch|long-running)\b/, "drowsy"],
  [/\b(?:monitor|monitoring|incident|alert|watch|status|uptime)\b/, "radar"],
  [/\b(?:review|reviewer|audit|critic|critique|quality|qa|test|legal)\b/, "suspicious"],
  [/\b(?:security|secure|compliance|risk|privacy|finance|financial)\b/, "scared"],
  [/\b(?:design|designer|creative|brainstorm|art|illustration|music|story)\b/, "playful"],
  [/\b(?:support|help|success|onboarding|coach|teacher|guide|welcome)\b/, "happy"],
];

/** A bot's expression: the mood that the user pinned, else its current status, else the default for its role. */
export function botExpression(bot: ExpressiveBot): MascotState {
  const pinned = normalizeExpression(bot.mascotExpression);
  if (pinned) return pinned;
  const last = lastVisibleMessage(bot.messages);
  if (last?.kind === "activity" && last.tool.ok === false) return "alerting";
  if (bot.activity === "waiting-on-you") return "listening";
  if (bot.busy) return "working";
  if (bot.unread) return "notifying";
  if (last?.kind === "options") return "curious";
  return defaultExpressionFor(bot);
}

function defaultExpressionFor({ name, title = "", description = "" }: ExpressiveBot): MascotState {
  const text = `${name} ${title} ${description}`.toLowerCase();
  return CHARACTERS.find(([words]) => words.test(text))?.[1] ?? "idle";
}
