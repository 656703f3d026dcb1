/**
 * Calls `send`, and aborts the request only after `idleMs` without new data. Use it to fetch a thread's messages: they
 * can contain many megabytes of pictures, which take minutes on a slow connection.
 */
export async function fetchWhileDataArrives(
  send: (signal: AbortSignal) => Promise<Response>,
  idleMs: number,
): Promise<Response> {
  const download = new AbortController();
  const stop = () => download.abort(new DOMException("signal timed out", "TimeoutError"));
  let timer = setTimeout(stop, idleMs);
  const response = await send(download.signal);
  const watch = new TransformStream<Uint8Array, Uint8Array>({
    transform(data, output) {
      clearTimeout(timer);
      timer = setTimeout(stop, idleMs);
      output.enqueue(data);
    },
    flush: () => clearTimeout(timer),
  });
  return response.body ? new Response(response.body.pipeThrough(watch), response) : response;
}
