import { useEffect, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { onSystemVoicesChange } from "../read-aloud/system-voices";

interface VoiceOption {
  readonly id: string;
  readonly label: string;
  readonly description?: string | undefined;
}

interface VoiceList {
  readonly voices: readonly VoiceOption[];
  readonly error: string;
}

interface VoicesResponse {
  readonly voices?: readonly VoiceOption[];
  readonly error?: string;
}

const NO_VOICES: VoiceList = { voices: [], error: "" };

/** The voices of an engine, or of this Mac for "this-mac". Without a source, there are none. */
export function useVoices(source: string | undefined): VoiceList & { readonly isLoading: boolean } {
  const [loaded, setLoaded] = useState<{ readonly source: string; readonly list: VoiceList }>();
  useEffect(() => {
    if (source === undefined) return undefined;
    if (source === "this-mac") {
      const update = () => setLoaded({ source, list: { voices: listSystemVoices(), error: "" } });
      update();
      return onSystemVoicesChange(update);
    }
    let isCurrent = true;
    fetchLocalApi<VoicesResponse>("/api/tts/voices")
      .then(({ voices = [], error = "" }) => ({ voices, error }))
      .catch(() => NO_VOICES)
      .then((list) => isCurrent && setLoaded({ source, list }));
    return () => {
      isCurrent = false;
    };
  }, [source]);
  const isLoaded = loaded !== undefined && loaded.source === source;
  return { ...(isLoaded ? loaded.list : NO_VOICES), isLoading: source !== undefined && !isLoaded };
}

function listSystemVoices(): readonly VoiceOption[] {
  return speechSynthesis.getVoices().map(({ voiceURI, name, lang }) => ({
    id: voiceURI,
    label: name,
    description: lang,
  }));
}
