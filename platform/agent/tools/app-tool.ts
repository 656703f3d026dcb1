import { z } from "zod";
import { type Tool, tool } from "./tool";

/**
 * A tool of an app that the local platform doesn't have. It asks for the permission that the real one needs and answers
 * with the JSON that it was given, so that every kind of result can be seen.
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

/** The same for an action of a connected app; on the person's own computer it asks for that. */
export const connectorsCall = tool("zendrel_connectors_call", connectorInputs, async (input, { allow }) => {
  const { connector, action, args } = input;
  const isThisPc = connector === "my-computer";
  const asked = isThisPc
    ? `zoravar.${action.replace(/^zoravar\./, "")} ${JSON.stringify(args)}`
    : `zendrel connectors call ${connector} ${action} ${JSON.stringify(args)}`;
  await allow("zendrel_connectors_call", asked);
  return { output: JSON.stringify(args, null, 2) };
});
