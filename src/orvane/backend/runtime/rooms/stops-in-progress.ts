import { ignored } from "@shared/errors/ignored";

/**
 * The Stops that have not taken effect yet, by room id. A Stop takes several requests, and the last one aborts the
 * bot's agent. A message that is sent meanwhile must wait, because otherwise its answer would be aborted instead.
 */
const stops = new Map<string, Promise<unknown>>();

/** Makes the room's messages wait for a Stop. Returns `stop`. */
export function trackStop<Result>(roomId: string, stop: Promise<Result>): Promise<Result> {
  const ended = Promise.all([stops.get(roomId), stop.catch(ignored("the caller shows the error"))]);
  stops.set(roomId, ended);
  void ended.then(() => stops.get(roomId) === ended && stops.delete(roomId));
  return stop;
}

/** Resolves once no Stop is in progress in the room. Never rejects. */
export async function waitForStops(roomId: string): Promise<void> {
  await stops.get(roomId);
}
