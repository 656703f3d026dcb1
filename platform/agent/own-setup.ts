import { oneLine } from "@shared/values/one-line";
import { askUser } from "./ask-user";
import type { StepContext, StepResult } from "./step-context";
import { profileDigest, setupCommand } from "./tools/setup-commands";

const JOB = "Your job:";
const NAME = "Call me";

/**
 * Asks the user what the bot is for and how to address them. Writes the answers into the bot's blurb and instructions.
 */
export async function setUpBot(context: StepContext): Promise<StepResult> {
  const { phrases, settings } = context;
  const purpose = oneLine((await askUser(context, phrases.askPurpose(), [])) ?? "");
  const name = oneLine((await askUser(context, phrases.askName(), [])) ?? "");
  if (!purpose && !name) return { say: phrases.leftUnchanged() };
  const instructions = withLine(withLine(settings.instructions, JOB, purpose), NAME, name);
  const wanted = { blurb: purpose || settings.blurb, instructions, replaces: profileDigest(settings) };
  const command = setupCommand("profile set", wanted);
  const outcome = await context.callTool("bash", { command });
  return { say: outcome.ok ? phrases.isSetUp() : phrases.failed(outcome.error) };
}

/** Appends a line to the instructions, replacing the line that an earlier setup wrote. Keeps the rest. */
function withLine(instructions: string, start: string, value: string): string {
  if (!value) return instructions;
  const others = instructions.replace(new RegExp(`^${start} .*\\n*`, "gm"), "").trimEnd();
  return `${others}\n\n${start} ${value}`.trimStart();
}
