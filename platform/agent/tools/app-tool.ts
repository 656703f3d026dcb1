import { z } from "zod";
import { type Tool, tool } from "./tool";

/**
 * A stand-in for a tool of an app that the local platform lacks. It requests the same permission as the real tool and
 * echoes its JSON input, so that any kind of result can be produced.
 */
export function appTool(name: string): Tool {
  return tool(name, z.record(z.string(), z.unknown()), async (input, { allow }) => {
    await allow(name, JSON.stringify(input));
    return { output: JSON.stringify(input, null, 2), metadata: input };
  });
}

const connectorInputs = z.looseObject({
  connector: z.string(),
  action: z.string(),
  args: z.record(z.string(), z.unknown()).default({}),
});

/** A stand-in for a connected app's action, which echoes its arguments. "my-computer" requests a This PC permission. */
export const connectorsCall = tool("zendrel_connectors_call", connectorInputs, async (input, { allow }) => {
  const { connector, action, args } = input;
  const isThisPc = connector === "my-computer";
  const permissionPattern = isThisPc
    ? `zoravar.${action.replace(/^zoravar\./, "")} ${JSON.stringify(args)}`
    : `zendrel connectors call ${connector} ${action} ${JSON.stringify(args)}`;
  await allow("zendrel_connectors_call", permissionPattern);
  return { output: JSON.stringify(args, null, 2) };
});
