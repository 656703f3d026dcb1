import { type SubmitEvent, useState } from "react";
import { documentationUrl, openExternalLink } from "@/lib/links/open-link";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, ErrorLine, TextField, TextLink } from "@/ui";

const LIVE_VOICE_DOCS_LINK = APP_CONFIG.liveVoiceDocsUrl || documentationUrl(APP_CONFIG.webUrl);

export interface SonvikKeyConnectProps {
  readonly botId: string;
  /** The web page on which the channel can be connected instead. */
  readonly webUrl?: string | null;
  readonly onConnected: () => void;
}

/** Connects a bot's voice channel with the user's own key, which only the platform stores. */
export function SonvikKeyConnect({ botId, webUrl, onConnected }: SonvikKeyConnectProps) {
  const [typed, setTyped] = useState("");
  const { isRunning, error, run } = useAction({ title: "Sonvik API key" });
  const apiKey = typed.trim();

  function connect(event: SubmitEvent) {
    event.preventDefault();
    const path = `/api/bots/${encodeURIComponent(botId)}/channels/sonvik/connect`;
    void run(
      () => fetchLocalApi(path, { method: "POST", json: { apiKey } }),
      () => {
        setTyped("");
        onConnected();
      },
    );
  }

  return (
    <form onSubmit={connect}>
      <div className="flex gap-2">
        <TextField
          type="password"
          label="Sonvik API key"
          placeholder="sk_… your Sonvik API key"
          autoComplete="off"
          spellCheck={false}
          className="min-w-0 flex-1"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <Button type="submit" size="large" busy={isRunning} disabled={!apiKey}>
          Connect
        </Button>
      </div>
      <ErrorLine text={error} />
      <p className="mt-2 text-ink-secondary text-sm">
        Use a personal key from Sonvik → Settings → Developer API (
        <TextLink onClick={() => openExternalLink(LIVE_VOICE_DOCS_LINK)}>how</TextLink>)
        {webUrl && (
          <>
            {" "}
            or connect it on <TextLink onClick={() => openExternalLink(webUrl)}>the web</TextLink>
          </>
        )}
        . Orvane keeps the key; this device never stores it.
      </p>
    </form>
  );
}
