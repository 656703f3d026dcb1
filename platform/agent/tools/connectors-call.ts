import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { z } from "zod";
import type { ConnectorCall } from "../../connectors/bot-connectors";
import { defineTool } from "./tool";

const NAME = "zendrel_connectors_call";
/** The length from which an argument can fill most of a permission request. */
const LONG_ARGUMENT = 300;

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
 * Formats each argument as `name: value` on its own line. A misled bot chooses the names, the order and the values, and
 * could hide what the call does from the user who approves it. Unusual names are therefore quoted, the other lines of a
 * multi-line value are indented, and long values come last.
 */
function argumentLines(args: ConnectorCall["args"], indent = ""): string[] {
  const formatted = Object.entries(args).map(([key, value]) => {
    const name = /^[\w.-]+$/.test(key) ? key : JSON.stringify(key);
    const fields = z.record(z.string(), z.unknown()).safeParse(value).data;
    if (fields) return [`${indent}${name}:`, ...argumentLines(fields, `${indent}  `)].join("\n");
    const list = z.array(z.string()).safeParse(value).data;
    const text = typeof value === "string" ? value : (list?.map(quoteForShell).join(" ") ?? JSON.stringify(value));
    return `${indent}${name}: ${text.replace(/\r\n?|\n/g, `$&${indent}  `)}`;
  });
  const isLong = (text: string) => text.length > LONG_ARGUMENT;
  return [...formatted.filter((text) => !isLong(text)), ...formatted.filter(isLong)];
}

function quoteForShell(text: string): string {
  return /^[\w./:=@%+,-]+$/.test(text) ? text : `'${text.replaceAll("'", `'\\''`)}'`;
}
