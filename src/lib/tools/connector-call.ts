import { isRecord } from "@shared/values/is-record";
import type { ToolCall } from "@/lib/records/tool-call";
import { type JsonRecord, jsonRecordOf, textOrUndefined } from "./json-text";
import { normalizedToolName } from "./tool-name";

/** A call to a connected app, or to the user's own computer, which is also a connector. */
export interface ConnectorCall {
  readonly action: string;
  readonly args: JsonRecord;
  readonly result: JsonRecord;
  readonly hasFailed: boolean;
}

export function isConnectorCall(toolName: string): boolean {
  return /connectors?_call$/.test(normalizedToolName(toolName));
}

export function connectorCallOf({ name, ok, input, output }: ToolCall): ConnectorCall | undefined {
  if (!isConnectorCall(name)) return undefined;
  const fields = jsonRecordOf(input);
  const action = textOrUndefined(fields?.action) ?? textOrUndefined(fields?.tool);
  if (!fields || !action) return undefined;
  const args = isRecord(fields.args) ? fields.args : jsonRecordOf(textOrUndefined(fields.args));
  const answered = jsonRecordOf(output);
  return { action, args: args ?? {}, result: unwrapResult(answered) ?? {}, hasFailed: !ok || answered?.ok === false };
}

export function connectorResultOf(output: string | undefined): JsonRecord | undefined {
  return unwrapResult(jsonRecordOf(output));
}

function unwrapResult(answered: JsonRecord | undefined): JsonRecord | undefined {
  return isRecord(answered?.data) ? answered.data : answered;
}
