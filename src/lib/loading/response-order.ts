/**
 * Decides which responses still count, for state that may change while a request for it runs: the newest request wins,
 * and a state that was pushed meanwhile beats the response.
 */
export interface ResponseOrder {
  /** Call it when a request begins. The returned function checks whether the request's outcome still counts. */
  begin(): () => boolean;
  /** Drops the outcomes of all running requests. Call it for each pushed state, and on unmount. */
  supersede(): void;
}

export function createResponseOrder(): ResponseOrder {
  let newest = 0;
  return {
    begin() {
      const request = ++newest;
      return () => request === newest;
    },
    supersede() {
      newest++;
    },
  };
}
