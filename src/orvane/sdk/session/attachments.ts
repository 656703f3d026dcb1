import { backendUrl } from "../configuration";
import { SdkApiError } from "../errors";
import { sandboxFetch } from "../runtime/sandbox-fetch";

const UUID = "[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}";
const REFERENCE = new RegExp(`^zendrel-attachment://(${UUID})/(${UUID})/(${UUID})$`);

/** Downloads a session attachment by its reference, `zendrel-attachment://project/session/file`. */
export async function fetchSessionAttachment(reference: string, signal?: AbortSignal): Promise<Blob> {
  const [, project, session, attachment] = REFERENCE.exec(reference) ?? [];
  if (!attachment) throw new Error("Invalid attachment reference");
  const url = `${backendUrl().replace(/\/$/, "")}/projects/${project}/sessions/${session}/attachments/${attachment}`;
  const response = await sandboxFetch(url, { signal: signal ?? null });
  if (!response.ok) throw new SdkApiError("Could not load attachment", { status: response.status });
  return response.blob();
}
