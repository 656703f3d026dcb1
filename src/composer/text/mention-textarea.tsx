import { type ComponentProps, memo, type RefObject, useLayoutEffect, useRef } from "react";
import type { MentionPeer } from "@/lib/references/mentions";
import { MentionText } from "@/threads";
import { classNames } from "@/ui/class-names";
import { fieldDirection, textDirection } from "./text-direction";

export interface MentionTextareaProps extends Omit<ComponentProps<"textarea">, "ref" | "value"> {
  readonly inputRef: RefObject<HTMLTextAreaElement | null>;
  /** The field's text, where names are to stand out in it. The field itself is not controlled by it. */
  readonly text: string;
  readonly peers: readonly MentionPeer[];
  readonly everyone?: boolean;
}

/**
 * The same for the field and for what lies behind it, so that each line falls on its own. The room above and below the
 * text is a border, as padding would scroll away and show half a line; only a name's mark may reach into it. The typeface
 * draws letters by their neighbours, which makes a long paragraph cost its whole length at each key.
 */
const TYPE =
  "[--room:calc((var(--spacing-button)-1lh)/2)] border-transparent border-t-(length:--room) px-2 text-lg leading-5 whitespace-pre-wrap wrap-break-word [font-variant-ligatures:none] [scrollbar-gutter:stable]";

/** A text field that grows to six lines, in which the names after an "@" stand out. */
export function MentionTextarea({
  inputRef,
  text,
  peers,
  everyone,
  className,
  onScroll,
  ...fieldProps
}: MentionTextareaProps) {
  const mirror = useRef<HTMLDivElement>(null);
  const direction = textDirection(text);
  useLayoutEffect(() => {
    if (text) follow(mirror.current, inputRef.current);
  }, [text, inputRef]);
  return (
    <div className={classNames("mention-editor relative grid", className)}>
      {text && (
        <div
          ref={mirror}
          aria-hidden="true"
          dir={fieldDirection(text)}
          className={classNames(
            TYPE,
            "mention-editor-mirror pointer-events-none absolute inset-0 overflow-hidden pb-(--room) text-transparent [&_.mention-highlight]:font-normal",
          )}
        >
          {text.split("\n").map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place
            <Line key={index} text={line} direction={direction} peers={peers} everyone={everyone} />
          ))}
        </div>
      )}
      <textarea
        ref={inputRef}
        rows={1}
        onScroll={(event) => {
          follow(mirror.current, event.currentTarget);
          onScroll?.(event);
        }}
        className={classNames(
          TYPE,
          "field-sizing-content relative max-h-[calc(5lh+var(--spacing-button))] min-w-0 resize-none border-b-(length:--room) bg-transparent outline-none disabled:text-ink-secondary",
          "placeholder-shown:field-sizing-fixed placeholder-shown:truncate",
        )}
        {...fieldProps}
      />
    </div>
  );
}

interface LineProps {
  readonly text: string;
  readonly direction: string;
  readonly peers: readonly MentionPeer[];
  readonly everyone?: boolean;
}

/** Drawn again only when this line has changed. */
const Line = memo(function Line({ text, direction, peers, everyone }: LineProps) {
  return (
    <div dir={direction} className="min-h-[1lh]">
      <MentionText text={text} peers={peers} everyone={everyone} />
    </div>
  );
});

function follow(mirror: HTMLElement | null, field: HTMLElement | null): void {
  if (mirror && field) mirror.scrollTop = field.scrollTop;
}
