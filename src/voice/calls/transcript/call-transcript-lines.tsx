import type { CallLine, CallTranscript } from "@shared/voice/call-transcript";
import { Wrench } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { Button } from "@/ui";
import { allowCallImages, isCallImageAllowed } from "./call-images";

/** The transcript of a call, with the results of its tools. */
export function CallTranscriptLines({ call }: { readonly call: CallTranscript }) {
  return (
    <ol className="flex flex-col gap-2">
      {call.lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a sent message never change
        <li key={index} className="wrap-anywhere">
          {line.tool ? <ToolLine line={line} /> : <SpokenLine line={line} />}
        </li>
      ))}
    </ol>
  );
}

function SpokenLine({ line: { you, speaker, text } }: { readonly line: CallLine }) {
  return (
    <p className="whitespace-pre-wrap">
      <strong className={you ? "font-semibold" : "font-semibold text-accent-text"}>
        {you ? translate("liveCall.you") : speaker}:
      </strong>{" "}
      {text}
    </p>
  );
}

function ToolLine({ line: { speaker, text, images } }: { readonly line: CallLine }) {
  const [isAllowed, setAllowed] = useState(() => images.every(isCallImageAllowed));
  function loadImages() {
    allowCallImages(images);
    setAllowed(true);
  }
  return (
    <section className="rounded-md bg-inset px-3 py-2">
      <h4 className="flex items-center gap-1.5 font-medium text-sm">
        <Wrench className="size-3.5 text-ink-secondary" />
        {speaker}
      </h4>
      {text && <p className="mt-1 whitespace-pre-wrap text-ink-secondary">{text}</p>}
      {isAllowed ? (
        images.map((url) => (
          <a key={url} href={url} target="_blank" rel="noreferrer" className="mt-2 block w-fit rounded-md">
            <img
              src={url}
              alt={translate("liveCall.toolImage", { name: speaker })}
              loading="lazy"
              className="max-h-48 rounded-md"
            />
          </a>
        ))
      ) : (
        <p className="mt-2 flex flex-wrap items-center gap-2 text-ink-secondary">
          {translate("attach.externalHidden")}
          <Button onClick={loadImages}>{translate("attach.loadImage")}</Button>
        </p>
      )}
    </section>
  );
}
