import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { z } from "zod";
import type { ConnectorCall } from "../../connectors/bot-connectors";
import { defineTool } from "./tool";

const NAME = "zendrel_connectors_call";

const inputs = z.object({
  connector: z.string().min(1),
  action: z.string().min(1),
  args: z.record(z.string(), z.unknown()).default({}),
});

/** Calls an action of a connected app or of another connector. */
export const connectorsCall = defineTool(NAME, inputs, async (call, { settings, signal, allow }) => {
  const result = await settings.connectors.call(call, { signal, allow: () => allow(NAME, permissionPattern(call)) });
  return { output: JSON.stringify(result, null, 2) };
});

/** Returns the pattern of the permission request. The app shows it, and derives the question from its first line. */
function permissionPattern({ connector, action, args: { computer, ...args } }: ConnectorCall): string {
  const isThisPc = connector === COMPUTER_CONNECTOR_SLUG;
  const call = isThisPc
    ? `zoravar.${action.replace(/^zoravar\./, "")}`
    : `zendrel connectors call ${connector} ${action}`;
  // The computer's id comes last, because it means little to the user.
  return [call, ...argumentLines(args), ...argumentLines({ ...(computer !== undefined && { computer }) })].join("\n");
}

/**
 * Formats each argument as `name: value` on its own line. Indents the other lines of a multi-line value: otherwise a
 * value could contain a line that looks like another argument and mislead the user who approves the call.
 */
function argumentLines(args: ConnectorCall["args"], indent = ""): string[] {
  return Object.entries(args).flatMap(([name, value]) => {
    const fields = z.record(z.string(), z.unknown()).safeParse(value).data;
    if (fields) return [`${indent}${name}:`, ...argumentLines(fields, `${indent}  `)];
    const list = z.array(z.string()).safeParse(value).data;
    const text = typeof value === "string" ? value : (list?.map(quoteForShell).join(" ") ?? JSON.stringify(value));
    return `${indent}${name}: ${text.replace(/\r\n?|\n/g, `$&${indent}  `)}`;
  });
}

function quoteForShell(text: string): string {
  return /^[\w./:=@%+,-]+$/.test(text) ? text : `'${text.replaceAll("'", `'\\''`)}'`;
}
