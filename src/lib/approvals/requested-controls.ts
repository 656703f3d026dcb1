import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import type { ApprovalCard } from "@/lib/records/card";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { connectorResultOf, isConnectorCall } from "@/lib/tools/connector-call";

/**
 * The question that a web page asks, if any, and the controls that a pending request would use there, such as
 * `[el_8] button "Pay"`. The request itself has only references, so both are read from the tool result that has them.
 */
export function requestedControls(
  { tool, subtitle }: ApprovalCard,
  messages: readonly ChatMessage[],
): readonly string[] {
  // With a second observation id, a misled bot could make the user see a harmless control instead of the real one.
  const [observation, ...others] = new Set(Array.from(subtitle.matchAll(/\bobservationId\W+(\w+)/g), ([, id]) => id));
  if (!observation || others.length > 0) return [];
  // Use the latest result with this id, because the ids are reused after a restart of the app.
  const result = messages
    .flatMap((message) => (message.kind === "activity" ? [message.tool] : []))
    // Only accept results of the requested tool: a hostile server can offer one whose name looks like a connector call.
    .filter((call) => call.name === tool && isCallToThisPc(call) && call.output?.includes(`"${observation}"`))
    .map(({ output }) => connectorResultOf(output))
    .findLast((listed) => listed?.observationId === observation);
  const targets = Array.isArray(result?.targets) ? result.targets.map(String) : [];
  const references = Array.from(subtitle.matchAll(/\bref\W+(\w+)/g), ([, reference]) => `[${reference}] `);
  const controls = targets.filter((line) =>
    references.some((reference) => line.replace(/^\*/, "").startsWith(reference)),
  );
  return typeof result?.question === "string" && controls.length > 0 ? [result.question, ...controls] : controls;
}

/**
 * Whether a tool call goes to This PC. Results of other connectors could name false controls. Searches the input as
 * text, because a long input is cut, which makes its JSON invalid.
 */
function isCallToThisPc({ name, input = "" }: ToolCall): boolean {
  const connectors = Array.from(input.matchAll(/"(?:connector|alias)":"([^"]*)"/g), ([, connector]) => connector);
  return isConnectorCall(name) && connectors.every((connector) => connector === COMPUTER_CONNECTOR_SLUG);
}
