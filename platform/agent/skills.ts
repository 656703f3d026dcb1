import { withoutFrontMatter } from "../skills/skill-text";
import { readRequest, titleOf } from "./request";
import type { StepContext, StepResult } from "./step-context";
import { setupCommand } from "./tools/setup-commands";
import { installedSkills, productName } from "./tools/skill";

const NAME_LENGTH_MAX = 64;
const SAVES_A_SKILL = /^\W*(?:please\s+)?save this as a skill\b/i;

export async function listSkills({ computer, settings, voice }: StepContext): Promise<StepResult> {
  const names = [...settings.skills.map(({ name }) => productName(name)), ...(await installedSkills(computer))];
  return { say: voice.hasSkills([...new Set(names)]) };
}

export async function recallSkill(name: string, { callTool, voice }: StepContext): Promise<StepResult> {
  const outcome = await callTool("skill", { name });
  return {
    say: outcome.ok ? voice.followsSkill(name, withoutFrontMatter(outcome.output)) : voice.failed(outcome.error),
  };
}

/** Saves a new version in the user's library. Without a text, it saves the user's last request. */
export async function saveSkill(wanted: { name: string; text: string }, context: StepContext): Promise<StepResult> {
  const { history, voice } = context;
  const lastRequest = history
    .filter(({ info }) => info.role === "user")
    .map(readRequest)
    .findLast(({ text }) => text.trim() !== "" && !SAVES_A_SKILL.test(text));
  const body = wanted.text || lastRequest?.text;
  if (!body) return { say: voice.hasNothingToSave() };
  const name = skillName(wanted.name || (lastRequest ? titleOf(lastRequest) : ""));
  const outcome = await context.callTool("bash", { command: setupCommand("skills save", { name, body }) });
  return { say: outcome.ok ? voice.savedSkill(name, Number(outcome.metadata?.version)) : voice.failed(outcome.error) };
}

function skillName(title: string): string {
  const words = title.toLowerCase().match(/[a-z0-9]+/g) ?? ["skill"];
  return words.join("-").slice(0, NAME_LENGTH_MAX);
}
