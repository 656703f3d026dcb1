import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { SdkApiError } from "../errors";
import { eventRecords } from "../rest/event-records";
import { type EventStreamOptions, sdkEventStreamPost } from "../rest/event-stream-post";

const text = z.string().optional().catch(undefined);

const reloadEvent = z.looseObject({
  type: z.string(),
  error: text,
  code: text,
  reason: text,
  status: z.number().optional().catch(undefined),
  result: z.unknown().optional(),
});

export type ReloadEvent = z.infer<typeof reloadEvent>;

/**
 * Reloads a session's configuration, reports progress to `onEvent`, and returns the result of the last "done" event.
 */
export async function reloadProjectSessionConfigStream(
  project: string,
  session: string,
  body: object,
  onEvent: (event: ReloadEvent) => void,
  options?: EventStreamOptions,
): Promise<unknown> {
  const path = `/projects/${project}/sessions/${encodeURIComponent(session)}/reload-stream`;
  const response = await sdkEventStreamPost(path, body, options);
  if (!response.ok) throw await responseError(response);
  if (!response.body) throw new Error("Reload stream is unavailable on this runtime (no response body)");
  let result: unknown;
  for await (const record of eventRecords(response.body)) {
    const event = readEvent(record);
    onEvent(event);
    if (event.type === "done") result = event.result;
    if (event.type !== "error") continue;
    const { error, status, code, reason } = event;
    throw new SdkApiError(error ?? "", { status, code, data: { reason } });
  }
  if (result === undefined) throw new Error("Reload stream ended without a result");
  return result;
}

function readEvent(record: string): ReloadEvent {
  try {
    return reloadEvent.parse(JSON.parse(record));
  } catch (cause) {
    throw new Error("reloadProjectSessionConfigStream received an invalid SSE frame", { cause });
  }
}

async function responseError(response: Response): Promise<SdkApiError> {
  const { status } = response;
  const data: unknown = await response.json().catch(ignored("the response is then not recognised"));
  const { error, code } = z.object({ error: text, code: text }).safeParse(data).data ?? {};
  return new SdkApiError(error ?? `Reload failed: HTTP ${status}`, { status, code, data });
}
