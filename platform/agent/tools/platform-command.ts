import { z } from "zod";
import { findAppByName } from "../../connectors/apps";
import type { Outbox } from "../../outbox/outbox";
import type { AgentSettings } from "../settings";
import { shellWord } from "./paths";
import { runSetupCommand } from "./setup-commands";
import type { ToolResult } from "./tool";

const mail = z.object({ to: z.string(), text: z.string() });

const CONNECT = /^connectors connect ["']?([\w.-]+)["']?$/;

export function sendMailCommand(to: string, text: string): string {
  return `zendrel connectors call mail send_email ${shellWord(JSON.stringify({ to, text }))}`;
}

export function connectCommand(app: string): string {
  return `zendrel connectors connect ${appSlug(app)}`;
}

export function deployCommand(folder: string): string {
  return `zendrel apps deploy '${folder.replaceAll("'", `'\\''`)}'`;
}

/**
 * Whether the command only prints the URL of a page for connecting an app. It needs no permission, because it connects
 * nothing by itself.
 */
export function isConnectCommand(command: string): boolean {
  return CONNECT.test(parseArguments(command) ?? "");
}

/**
 * Runs a command of the platform's CLI, if `command` is one; otherwise, returns undefined. The local subset sends mail
 * to the outbox, prints the URL of the page for connecting an app, deploys a folder, and changes the bot's own setup.
 */
export async function runPlatformCommand(
  command: string,
  outbox: Outbox,
  settings: AgentSettings,
): Promise<ToolResult | undefined> {
  const rest = parseArguments(command);
  if (rest === undefined) return undefined;
  const [, letter] = /^connectors call mail send_email '(.*)'$/s.exec(rest) ?? [];
  if (letter !== undefined) {
    const { to, text } = mail.parse(JSON.parse(letter.replaceAll(`'\\''`, "'")));
    outbox.send({ to, subject: "A message from your bot", text, code: null });
    return { output: `Sent to ${to}. The local platform keeps it in its outbox.` };
  }
  const [, app] = CONNECT.exec(rest) ?? [];
  if (app !== undefined)
    return { output: `Open this page to connect ${app}: ${settings.connectors.connectionPage(app)}` };
  const [, folder] = /^apps deploy '(.*)'$/s.exec(rest) ?? [];
  if (folder !== undefined) return { output: await settings.deployFolder(folder.replaceAll(`'\\''`, "'")) };
  const result = runSetupCommand(rest, settings);
  if (!result) throw new Error(`The local platform has no command "${rest}"`);
  return result;
}

/** Returns the slug of an app in the catalogue, or derives one from the name. */
export function appSlug(app: string): string {
  const slug = app
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "_")
    .replace(/^_|_$/g, "");
  return findAppByName(app)?.slug ?? (slug || "app");
}

/** Returns the arguments if the command calls the platform's CLI, otherwise undefined. */
function parseArguments(command: string): string | undefined {
  return /^(?:zendrel|orvane)\s+(.*)$/s.exec(command.trim())?.[1];
}
