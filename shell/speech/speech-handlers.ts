import { z } from "zod";
import type { PageMessages } from "../host/page-messages";
import type { HelperPlaces } from "./helper-build";
import { createSpeech, type Speech } from "./speech";

const startOptions = z.object({ endpointMs: z.number().optional().catch(undefined) }).catch({});

/** The caller must stop the returned service when the app quits. */
export function registerSpeechHandlers(page: PageMessages, places: HelperPlaces): Speech {
  const speech = createSpeech(places);
  page.handle("speech:start", (options) => speech.start(page.senderToPage(), startOptions.parse(options)));
  page.handle("speech:stop", () => speech.stop());
  page.handle("speech:finish", () => speech.finish());
  return speech;
}
