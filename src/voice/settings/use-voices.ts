import { useCallback, useEffect } from "react";
import { type Loading, useLoading } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { onSystemVoicesChange } from "../read-aloud/system-voices";

interface VoiceOption {
  readonly id: string;
  readonly label: string;
  readonly description?: string | undefined;
}

interface VoicesResponse {
  readonly voices?: readonly VoiceOption[];
  readonly error?: string;
}

/** The voices of an engine, or of this Mac for "this-mac". Without a source, none are loaded. */
export function useVoices(source: string | undefined): Loading<readonly VoiceOption[]> {
  const isSystem = source === "this-mac";
  // biome-ignore lint/correctness/useExhaustiveDependencies: each engine has other voices
  const load = useCallback(async () => {
    if (isSystem) return listSystemVoices();
    const { voices = [], error } = await fetchLocalApi<VoicesResponse>("/api/tts/voices");
    if (error) throw new Error(error);
    return voices;
  }, [source]);
  const loading = useLoading(load, { isEnabled: source !== undefined });
  const { reload } = loading;
  useEffect(() => (isSystem ? onSystemVoicesChange(() => void reload()) : undefined), [isSystem, reload]);
  return loading;
}

function listSystemVoices(): readonly VoiceOption[] {
  return speechSynthesis.getVoices().map(({ voiceURI, name, lang }) => ({
    id: voiceURI,
    label: name,
    description: lang,
  }));
}
