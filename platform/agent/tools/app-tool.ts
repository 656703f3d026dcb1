import { z } from "zod";
import { defineTool, type Tool } from "./tool";

/**
 * A stand-in for a tool of an app that the local platform lacks. It requests the same permission as the real tool and
 * echoes its JSON input, so that any kind of result can be produced.
 */
export function appTool(name: string): Tool {
  return defineTool(name, z.record(z.string(), z.unknown()), async (input, { allow }) => {
    await allow(name, JSON.stringify(input));
    return { output: JSON.stringify(input, null, 2), metadata: input };
  });
}
