import { setReplyReader } from "@/store";

/** Speaks the replies of bots that are set to. The player loads with the first one. */
export function readRepliesAloud(): void {
  setReplyReader(({ id: messageId, text }, { id: botId, voice }) => {
    import("./read-aloud-player")
      .then(({ readAloudPlayer }) => readAloudPlayer.speak(text, { botId, messageId, voiceId: voice }))
      .catch((error) => console.warn("[read aloud] the player could not load", error));
  });
}
