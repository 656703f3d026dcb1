import { ApiError, fetchLocalApi } from "@/lib/local-api/local-api";

/** Sends a file's bytes to one of the upload routes. What may work a second time is tried a second time. */
export async function postUpload<Answer>(
  path: string,
  file: Blob,
  type: string,
  signal?: AbortSignal,
): Promise<Answer> {
  const send = () =>
    fetchLocalApi<Answer>(path, { method: "POST", body: file, headers: { "content-type": type }, signal });
  try {
    return await send();
  } catch (failure) {
    if (signal?.aborted || !mayWorkAgain(failure)) throw failure;
    return await send();
  }
}

function mayWorkAgain(failure: unknown): boolean {
  if (!(failure instanceof ApiError)) return true;
  return failure.status >= 500 || [408, 425, 429].includes(failure.status);
}
