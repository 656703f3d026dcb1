import { z } from "zod";
import { parseArguments } from "../tools/arguments";
import type { Tool } from "../tools/tool";
import type { Ledger } from "./ledger";

const MAX_SHOWN = 100;

const schema = z.object({ limit: z.coerce.number().int().min(1).max(MAX_SHOWN).catch(10) });

/** Shows an agent what its latest actions came to, for instance after a call whose response was lost. */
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
