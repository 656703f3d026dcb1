import { z } from "zod";
import type { SubCall } from "@/lib/records/tool-call";
import { optionalFlag, optionalText } from "../../../platform/lenient-fields";
import { toTruncatedJson, truncateText } from "./tool-texts";

const MAX_SUB_CALLS = 50;
const INPUT_LIMIT = 160;

const callSchema = z.object({
  tool: z.string().min(1),
  ok: optionalFlag,
  status: optionalText,
  input: z.record(z.string(), z.unknown()).optional().catch(undefined),
});

/** The tool calls made by a bot's script. Only the "execute" tool runs scripts. */
export function codeModeCallsOf(
  toolName: string,
  metadata: Readonly<Record<string, unknown>> | undefined,
): readonly SubCall[] | undefined {
  const calls = metadata?.calls;
  if (toolName !== "execute" || !Array.isArray(calls)) return undefined;
  return calls.slice(0, MAX_SUB_CALLS).flatMap((entry) => {
    const call = callSchema.safeParse(entry).data;
    return call ? subCallOf(call) : [];
  });
}

function subCallOf({ tool, ok, status, input = {} }: z.infer<typeof callSchema>): SubCall {
  const hasSucceeded = ok === true || status === "completed";
  const hasFailed = ok === false || status === "error";
  const json = Object.keys(input).length > 0 ? toTruncatedJson(input, INPUT_LIMIT) : undefined;
  return {
    name: tool.replace(/^orvane[./_]/i, ""),
    ...((hasSucceeded || hasFailed) && { ok: hasSucceeded }),
    ...(json && { input: truncateText(json, INPUT_LIMIT) }),
  };
}
