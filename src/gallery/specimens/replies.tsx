import { useEffect, useState } from "react";
import { SAMPLE_REPLIES } from "@/lib/samples/sample-replies";
import { MessageMarkdown, useTypewriterReveal } from "@/markdown";
import { Button } from "@/ui";
import { Specimen, States } from "./specimen";

const CHUNK_INTERVAL_MS = 60;

/** Sample replies that use every markdown feature. "Play" streams the selected one. */
export function Replies() {
  const [language, setLanguage] = useState<keyof typeof SAMPLE_REPLIES>("English");
  const [playing, setPlaying] = useState(0);
  return (
    <Specimen name="MessageMarkdown, useTypewriterReveal">
      <States>
        {(["English", "Japanese", "Arabic"] as const).map((name) => (
          <Button key={name} aria-pressed={name === language} onClick={() => setLanguage(name)}>
            {name}
          </Button>
        ))}
        <Button variant="accent" onClick={() => setPlaying(playing + 1)}>
          Play
        </Button>
      </States>
      <div className="w-full max-w-chat text-lg">
        <Reply key={`${language} ${playing}`} text={SAMPLE_REPLIES[language]} streams={playing > 0} />
      </div>
    </Specimen>
  );
}

/** Simulates streaming with chunks of random size, as the network delivers them. */
function Reply({ text, streams }: { readonly text: string; readonly streams: boolean }) {
  const [received, setReceived] = useState(streams ? 0 : text.length);
  const [messageId] = useState(() => crypto.randomUUID());
  const isStreaming = received < text.length;
  const { shown, revealing } = useTypewriterReveal(messageId, text.slice(0, received), isStreaming);
  useEffect(() => {
    if (!isStreaming) return;
    const timer = setTimeout(() => setReceived(received + 1 + Math.floor(Math.random() * 24)), CHUNK_INTERVAL_MS);
    return () => clearTimeout(timer);
  }, [received, isStreaming]);
  return <MessageMarkdown text={shown} streaming={revealing} />;
}
