import { useBriefValue } from "@/ui";

const SPEECH_MS = 2600;

/** The mascot's speech bubble. Saying nothing clears it. */
export interface Speech {
  readonly text: string | undefined;
  readonly say: (text: string | undefined) => void;
}

export function useSpeech(): Speech {
  const [text, say] = useBriefValue<string | undefined>(SPEECH_MS);
  return { text, say };
}
