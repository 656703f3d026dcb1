/** Where the configuration holds each credential that a bot can ask for. */
const FIELDS: Readonly<Record<string, readonly [section: string, field: string]>> = {
  xaiApiKey: ["xai", "key"],
  boxToken: ["box", "token"],
  opencodeGoApiKey: ["opencodeGo", "apiKey"],
  ttsKey: ["tts", "key"],
  fishAudioKey: ["tts", "fishKey"],
  openaiImageApiKey: ["imageGen", "key"],
};

/** Returns the configuration patch that stores a credential. Throws if the configuration has no field for it. */
export function credentialConfigPatch(target: string, value: string): object {
  const [section, field] = (Object.hasOwn(FIELDS, target) && FIELDS[target]) || [];
  if (!section || !field) throw new Error("This key can only be saved in the desktop app.");
  return { [section]: { [field]: value } };
}
