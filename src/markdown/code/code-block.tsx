import { withoutBidiOverrides } from "@shared/values/bidi-controls";
import { Check, Copy, Download, WrapText } from "lucide-react";
import { useState } from "react";
import { saveFile } from "@/lib/files/save-file";
import { translate } from "@/lib/language/translate";
import { memo, useLanguage } from "@/lib/language/use-language";
import { lineCountLabel } from "@/lib/text/count-lines";
import { Chip, useCopy } from "@/ui";
import { classNames } from "@/ui/class-names";
import { type CodeChunk, useCodeColours } from "./code-colours";
import { languageLabel, snippetFileName } from "./code-languages";

export interface CodeBlockProps {
  readonly code: string;
  /** The language tag of the fence. */
  readonly language: string;
}

/** A highlighted code block with wrap, save and copy buttons. */
export function CodeBlock({ code: source, language }: CodeBlockProps) {
  const code = withoutBidiOverrides(source); // reversed letters could disguise a command
  useLanguage();
  const [wraps, setWraps] = useState(false);
  const { isCopied, copy } = useCopy(1500);
  const chunks = useCodeColours(code, language);
  const label = languageLabel(language);
  return (
    <figure
      dir="ltr"
      className="min-w-0 overflow-hidden rounded-lg border bg-code text-start [color-scheme:var(--code-color-scheme)]"
    >
      {/* The labels are not selectable. A selection that is dragged from the language label starts in the code. */}
      <figcaption
        title={label}
        className="flex h-button items-center gap-0.5 pr-1 pl-3 text-ink-secondary text-sm *:select-none"
      >
        <span className="pointer-events-none truncate">{label}</span>
        {code !== "" && (
          <span className="pointer-events-none ml-2 whitespace-nowrap text-xs">{lineCountLabel(lineCount(code))}</span>
        )}
        <span className="flex-1" />
        <Chip
          icon={<WrapText className="size-3.5" />}
          aria-label={translate(wraps ? "chat.code.unwrapHint" : "chat.code.wrapHint")}
          title={translate(wraps ? "chat.code.unwrapHint" : "chat.code.wrapHint")}
          aria-pressed={wraps}
          onClick={() => setWraps(!wraps)}
        >
          <WideWindowLabel>{translate(wraps ? "chat.code.unwrap" : "chat.code.wrap")}</WideWindowLabel>
        </Chip>
        <Chip
          icon={<Download className="size-3.5" />}
          aria-label={translate("chat.code.download")}
          title={translate("chat.code.download")}
          onClick={() => saveFile(new Blob([code], { type: "text/plain" }), snippetFileName(language))}
        >
          <WideWindowLabel>{translate("common.save")}</WideWindowLabel>
        </Chip>
        <Chip
          icon={isCopied ? <Check className="size-3.5 text-success" /> : <Copy className="size-3.5" />}
          aria-label={translate(isCopied ? "chat.code.copiedAria" : "chat.code.copyAria")}
          title={translate(isCopied ? "chat.code.copiedHint" : "chat.code.copyHint")}
          onClick={() => void copy(code)}
        >
          <WideWindowLabel>{translate(isCopied ? "chat.code.copied" : "chat.code.copy")}</WideWindowLabel>
        </Chip>
      </figcaption>
      <pre
        className={classNames(
          "overflow-x-auto px-3 pt-0.5 pb-3 font-mono text-sm/5",
          wraps && "whitespace-pre-wrap [overflow-wrap:anywhere]",
        )}
      >
        <code className={wraps ? "block" : "block w-max min-w-full"}>
          {chunks.map((chunk, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: each index is a fixed range of lines
            <CodeLines key={index} {...chunk} />
          ))}
        </code>
      </pre>
    </figure>
  );
}

/** Each chunk is its own block element, so that a streamed line makes the browser lay out only the last chunk again. */
const CodeLines = memo(function CodeLines({ text, colours }: CodeChunk) {
  if (!colours) return <span className="block">{text}</span>;
  return (
    <span className="block">
      {colours.map((part, index) =>
        part.colour ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: tokens have no identity besides their order
          <span key={index} style={{ color: part.colour }}>
            {part.text}
          </span>
        ) : (
          part.text
        ),
      )}
      {text.endsWith("\n") && "\n"}
    </span>
  );
});

function WideWindowLabel({ children }: { readonly children: string }) {
  return <span className="max-md:hidden">{children}</span>;
}

function lineCount(code: string): number {
  return (code.match(/\r\n|\r|\n/g)?.length ?? 0) + 1;
}
