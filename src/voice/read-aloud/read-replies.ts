import { setReplyReader } from "@/store";

/**
 * Reads the replies of bots aloud if the user has enabled that for them. The player's code loads with the first reply.
 */
export function readRepliesAloud(): void {
  setReplyReader(({ id: messageId, text }, { id: botId, voice }) => {
    import("./read-aloud-player")
      .then(({ readAloudPlayer }) => readAloudPlayer.speak(text, { botId, messageId, voiceId: voice }))
      .catch((error) => console.warn("[read aloud] the player could not load", error));
  });
}
