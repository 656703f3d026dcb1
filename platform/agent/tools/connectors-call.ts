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

/** Returns the pattern of the permission request. The app derives the text of the request from it. */
function permissionPattern({ connector, action, args }: ConnectorCall): string {
  const json = JSON.stringify(args);
  if (connector === "my-computer") return `zoravar.${action.replace(/^zoravar\./, "")} ${json}`;
  return `zendrel connectors call ${connector} ${action} ${json}`;
}
