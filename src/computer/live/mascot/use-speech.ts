import { useBriefValue } from "@/ui";

const SPEECH_MS = 2600;

/** The text in the mascot's speech bubble. `say(undefined)` clears it. */
export interface Speech {
  readonly text: string | undefined;
  readonly say: (text: string | undefined) => void;
}

export function useSpeech(): Speech {
  const [text, say] = useBriefValue<string | undefined>(SPEECH_MS);
  return { text, say };
}
