import { z } from "zod";
import type { ConnectorCall } from "../../connectors/bot-connectors";
import { tool } from "./tool";

const NAME = "zendrel_connectors_call";

const inputs = z.object({
  connector: z.string().min(1),
  action: z.string().min(1),
  args: z.record(z.string(), z.unknown()).default({}),
});

/** Uses a connected app, or another connector of the bot. */
export const connectorsCall = tool(NAME, inputs, async (call, { settings, signal, allow }) => {
  const result = await settings.connectors.call(call, { signal, allow: () => allow(NAME, permissionPattern(call)) });
  return { output: JSON.stringify(result, null, 2) };
});

/** The app derives the text of the approval request from this pattern. */
function permissionPattern({ connector, action, args }: ConnectorCall): string {
  const json = JSON.stringify(args);
  if (connector === "my-computer") return `zoravar.${action.replace(/^zoravar\./, "")} ${json}`;
  return `zendrel connectors call ${connector} ${action} ${json}`;
}
