import type { RuntimeToolPart } from "@shared/runtime/messages";
import type { ToolCall } from "@/lib/records/tool-call";
import { isConnectorCall } from "@/lib/tools/connector-call";
import { jsonRecordOf } from "@/lib/tools/json-text";
import { toolIcon } from "@/lib/tools/tool-icon";
import { toDisplayBrand } from "../display-text/display-brand";
import { describeToolCall } from "./tools/describe-tool-call";
import { isServing } from "./tools/local-server";
import { codeModeCallsOf } from "./tools/sub-calls";
import { fieldsOf } from "./tools/tool-input";
import { toolDisplayName } from "./tools/tool-names";
import { jsonInputText, withoutTerminalCodes } from "./tools/tool-texts";

/** The thread context needed to project a tool call. */
export interface ThreadView {
  readonly threadId: string;
  /** Whether HTML pages from the show tool are embedded in the thread. */
  readonly showsPages: boolean;
  /** Returns the preview URL for a port on the bot's computer; null while it is unknown. */
  readonly previewAddress: (port: number, path: string) => string | null;
}

/** Converts a runtime tool part to the data that its activity row displays. */
export function toolCallOf({ tool, state: reported }: RuntimeToolPart, view: ThreadView): ToolCall {
  const state = toolIcon(tool) === "terminal" ? withPlainOutput(reported) : reported;
  const description = describeToolCall(tool, state, view.showsPages);
  const { label, summary, wording, ownSummary, input, local, screen } = description;
  const { status, title } = state;
  const shownSummary = ownSummary ? summary : title || summary;
  const isServed =
    local && (status === "completed" || (status !== "error" && isServing(local.port, input, state.output)));
  const previewUrl = isServed ? view.previewAddress(local.port, local.path) : null;
  const calls = codeModeCallsOf(tool, state.metadata);
  const call: ToolCall = {
    name: tool,
    spoken: toDisplayBrand(label || toolDisplayName(tool) || "Working…"),
    ...(status === "completed" && { ok: true }),
    ...(status === "error" && { ok: false }),
    ...(shownSummary ? { summary: toDisplayBrand(shownSummary) } : wording && { wording }),
    input: input ?? jsonInputText(state.input),
    output: status === "error" ? (state.error ?? state.output) : state.output,
    fullResult: status === "completed",
    ...(calls && { calls }),
    ...(local && previewUrl && { preview: { url: previewUrl, label: previewLabel(local) } }),
    ...(screen && { screen: `${screen}?thread=${encodeURIComponent(view.threadId)}` }),
  };
  return call.ok && isConnectorCall(tool) && reportsFailure(state) ? { ...call, ok: false } : call;
}

/**
 * Whether a connector reports in its output that it refused the call, or that a command on the user's computer failed.
 * The runtime reports such calls as completed.
 */
function reportsFailure({ input, output }: RuntimeToolPart["state"]): boolean {
  const response = jsonRecordOf(output);
  if (response?.ok === false) return true;
  if ((input?.action ?? input?.tool) !== "shell.exec") return false;
  // The exit code is null if a signal ended the command, for example after a timeout.
  const { exitCode = 0, timedOut } = fieldsOf(response?.data ?? response);
  return exitCode !== 0 || timedOut === true;
}

function withPlainOutput({ output, error, ...state }: RuntimeToolPart["state"]): RuntimeToolPart["state"] {
  return { ...state, output: withoutTerminalCodes(output), error: withoutTerminalCodes(error) };
}

function previewLabel({ port, path }: { readonly port: number; readonly path: string }): string {
  return `localhost:${port}${path === "/" ? "" : path}`;
}
