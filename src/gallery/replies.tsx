import { useEffect, useState } from "react";
import { SAMPLE_REPLIES } from "@/lib/samples/sample-replies";
import { MessageMarkdown, useTypewriterReveal } from "@/markdown";
import { Button } from "@/ui";
import { Specimen, States } from "./specimen";

const WORDS_EVERY_MS = 60;

/** Replies with everything in them, whole or as they arrive. */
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
        <Reply key={`${language} ${playing}`} text={SAMPLE_REPLIES[language]} arrives={playing > 0} />
      </div>
    </Specimen>
  );
}

/** In uneven parts, as replies come over the network. */
function Reply({ text, arrives }: { readonly text: string; readonly arrives: boolean }) {
  const [arrived, setArrived] = useState(arrives ? 0 : text.length);
  const [messageId] = useState(() => crypto.randomUUID());
  const isStreaming = arrived < text.length;
  const { shown, revealing } = useTypewriterReveal(messageId, text.slice(0, arrived), isStreaming);
  useEffect(() => {
    if (!isStreaming) return;
    const timer = setTimeout(() => setArrived(arrived + 1 + Math.floor(Math.random() * 24)), WORDS_EVERY_MS);
    return () => clearTimeout(timer);
  }, [arrived, isStreaming]);
  return <MessageMarkdown text={shown} streaming={revealing} />;
}
