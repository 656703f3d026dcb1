/**
 * Decides which responses to apply to state that may change while a request is running: the newest request wins, and a
 * state that was pushed meanwhile takes precedence over the response.
 */
export interface ResponseOrder {
  /** Call it when a request starts. The returned function checks whether its response should still be applied. */
  beginRequest(): () => boolean;
  /** Makes the responses of all running requests obsolete. Call it for each pushed state, and on unmount. */
  supersedeRequests(): void;
}

export function createResponseOrder(): ResponseOrder {
  let newest = 0;
  return {
    beginRequest() {
      const request = ++newest;
      return () => request === newest;
    },
    supersedeRequests() {
      newest++;
    },
  };
}
