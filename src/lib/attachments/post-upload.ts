import { ApiError, fetchLocalApi } from "@/lib/local-api/local-api";

/** Posts a file to an upload route. Retries once after a transient error. */
export async function postUpload<Result>(
  path: string,
  file: Blob,
  type: string,
  signal?: AbortSignal,
): Promise<Result> {
  const sendUpload = () =>
    fetchLocalApi<Result>(path, { method: "POST", body: file, headers: { "content-type": type }, signal });
  try {
    return await sendUpload();
  } catch (failure) {
    if (signal?.aborted || !isRetryable(failure)) throw failure;
    return await sendUpload();
  }
}

function isRetryable(failure: unknown): boolean {
  if (!(failure instanceof ApiError)) return true;
  return failure.status >= 500 || [408, 425, 429].includes(failure.status);
}
