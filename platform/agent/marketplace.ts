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

/** Installs an item of the marketplace for the bot, then asks the user to connect the apps that it needs. */
export async function addFromMarketplace(item: string, { callTool, phrases }: StepContext): Promise<StepResult> {
  const outcome = await callTool("bash", { command: setupCommand("skills add", { item }) });
  if (!outcome.ok) return { say: phrases.failed(outcome.error) };
  const { title, files, connectors, secrets } = installed.parse(outcome.metadata);
  return {
    say: phrases.installedItem(title, files.map(fileLink), secrets),
    next: connectors.map((app) => [{ does: "connect", app }]),
  };
}

/** Follows the set-up guide of the template from which the bot was created. */
export async function setUpFromTemplate(template: string, { callTool, phrases }: StepContext): Promise<StepResult> {
  const outcome = await callTool("read", { filePath: INSTALL_GUIDE });
  const { tasks } = parseMessage(outcome.ok ? fileTextOf(outcome.output) : "");
  // Drop steps that start another set-up, which could create an endless loop.
  const steps = tasks.filter((task) => task.every(({ does }) => does !== "set-up-from-template"));
  return { next: [...steps, [{ does: "say", text: phrases.isReady(template) }]] };
}
