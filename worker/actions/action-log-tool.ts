import { z } from "zod";
import { parseArguments } from "../tools/arguments";
import type { Tool } from "../tools/tool";
import type { Ledger } from "./ledger";

const MAX_SHOWN = 100;

const schema = z.object({ limit: z.coerce.number().int().min(1).max(MAX_SHOWN).catch(10) });

/**
 * A tool that reports the outcome of the thread's latest actions. Agents need it after losing the response to a call.
 */
export function actionLogTool(ledger: () => Ledger | undefined): Tool {
  return {
    label: () => "Looking at its latest actions",
    isReadOnly: true,
    async run(args, { thread }) {
      const { limit } = parseArguments(schema, args);
      const entries = ledger()?.latest(thread, limit) ?? [];
      const actions = entries.map(({ actionId, method, target, phase, error, at }) => ({
        ...{ actionId, tool: method, target, status: phase, error },
        at: new Date(at).toISOString(),
      }));
      return { actions };
    },
  };
}
