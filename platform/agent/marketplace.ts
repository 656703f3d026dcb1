import { parseMessage } from "@shared/grammar/parse-message";
import { z } from "zod";
import type { StepContext, StepResult } from "./step-context";
import { fileLink } from "./tools/paths";
import { fileTextOf } from "./tools/read";
import { setupCommand } from "./tools/setup-commands";

const INSTALL_GUIDE = "/workspace/install.md";

const installed = z.object({
  title: z.string(),
  files: z.array(z.string()),
  connectors: z.array(z.string()),
  secrets: z.array(z.string()),
});

/** Adds an item of the marketplace to the bot, then asks for the apps that it needs. */
export async function addFromMarketplace(item: string, { callTool, phrases }: StepContext): Promise<StepResult> {
  const outcome = await callTool("bash", { command: setupCommand("skills add", { item }) });
  if (!outcome.ok) return { say: phrases.failed(outcome.error) };
  const { title, files, connectors, secrets } = installed.parse(outcome.metadata);
  return {
    say: phrases.added(title, files.map(fileLink), secrets),
    next: connectors.map((app) => [{ does: "connect", app }]),
  };
}

/** Follows the set-up guide of the template that the bot was made from. */
export async function setUpFromTemplate(template: string, { callTool, phrases }: StepContext): Promise<StepResult> {
  const outcome = await callTool("read", { filePath: INSTALL_GUIDE });
  const { tasks } = parseMessage(outcome.ok ? fileTextOf(outcome.output) : "");
  // A guide that asks for another set-up would never end.
  const steps = tasks.filter((task) => task.every(({ does }) => does !== "set-up-from-template"));
  return { next: [...steps, [{ does: "say", text: phrases.isReady(template) }]] };
}
