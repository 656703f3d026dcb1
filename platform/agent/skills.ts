import { sha256 } from "../records/sha256";
import { withoutFrontMatter } from "../skills/skill-text";
import { deriveTitle, readRequest } from "./request";
import type { StepContext, StepResult } from "./step-context";
import { fileLink, SKILLS_FOLDER } from "./tools/paths";
import { setupCommand } from "./tools/setup-commands";
import { installedSkills, productName } from "./tools/skill";

const NAME_LENGTH_MAX = 64;
const SAVES_A_SKILL = /^\W*(?:please\s+)?save this as a skill\b|^\s*\/(?:learn|create-verification-skill)\b/i;

export async function listSkills({ computer, settings, phrases }: StepContext): Promise<StepResult> {
  const names = [...settings.skills.map(({ name }) => productName(name)), ...(await installedSkills(computer))];
  return { say: phrases.hasSkills([...new Set(names)]) };
}

export async function recallSkill(name: string, { callTool, phrases }: StepContext): Promise<StepResult> {
  const outcome = await callTool("skill", { name });
  return {
    say: outcome.ok ? phrases.followsSkill(name, withoutFrontMatter(outcome.output)) : phrases.failed(outcome.error),
  };
}

/** Saves a new version of a skill in the user's library. If no text is given, saves the user's last request. */
export async function saveSkill(wanted: { name: string; text: string }, context: StepContext): Promise<StepResult> {
  const { history, phrases } = context;
  const lastRequest = history
    .filter(({ info }) => info.role === "user")
    .map(readRequest)
    .findLast(({ text }) => text.trim() !== "" && !SAVES_A_SKILL.test(text));
  const body = wanted.text || lastRequest?.text;
  if (!body) return { say: phrases.hasNothingToSave() };
  const name = skillName(wanted.name || (lastRequest ? deriveTitle(lastRequest) : ""));
  const outcome = await context.callTool("bash", { command: setupCommand("skills save", { name, body }) });
  return {
    say: outcome.ok ? phrases.savedSkill(name, Number(outcome.metadata?.version)) : phrases.failed(outcome.error),
  };
}

/** Saves the app's description of a run as a skill, named after the run's goal. Replaces only a skill for that goal. */
export async function saveRunAsSkill(run: string, { computer, callTool, phrases }: StepContext): Promise<StepResult> {
  const steps = run.replace(/^\W+/, "");
  const goal = /^Goal: (.+)$/m.exec(steps)?.[1] ?? "Repeat a run";
  const words = goal.toLowerCase().match(/[a-z0-9]+/g) ?? ["run"];
  const shortGoal = words.slice(0, 5).join("-");
  const fileOf = (name: string) => `${SKILLS_FOLDER}/${name}/SKILL.md`;
  const headOf = (name: string) => `---\nname: ${name}\ndescription: ${JSON.stringify(goal)}\n---\n\n`;
  const isTaken = async (name: string) =>
    (await computer.files.exists(fileOf(name))) &&
    !String(await computer.files.read(fileOf(name))).startsWith(headOf(name));
  let name = shortGoal;
  for (let number = 2; await isTaken(name); number++) name = `${shortGoal}-${number}`;
  const filePath = fileOf(name);
  const outcome = await callTool("write", { filePath, content: `${headOf(name)}${steps}\n` });
  return { say: outcome.ok ? phrases.wroteFile(fileLink(filePath)) : phrases.failed(outcome.error) };
}

function skillName(title: string): string {
  const text = title.toLowerCase();
  const words = text.match(/[a-z0-9]+/g) ?? ["skill"];
  // Letters of other scripts are dropped. The hash keeps titles apart that differ only in these.
  const hash = /(?!\p{Script=Latin})\p{L}/u.test(text) ? `-${sha256(text).slice(0, 6)}` : "";
  return words.join("-").slice(0, NAME_LENGTH_MAX - hash.length) + hash;
}
