import { Check, Code, X } from "lucide-react";
import { type KeyboardEvent, useMemo, useState } from "react";
import { Button, IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ModalLayer } from "@/ui/modal-layer";
import { boardCodeSource, codeFormatLabel } from "../../actions/copy-code";
import { showHint } from "../../actions/editor";
import { useDesignDocument, useDesignSession } from "../../session-context";
import { CODE_FORMATS } from "../code-formats";
import { exportCode } from "../export-code";
import { rememberedCodeFormat } from "./export-settings";

const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/**
 * A dialog that shows a whole board as code. It includes the large code writers, so load this module with `import()`.
 */
export default function CopyAsCodeDialog({ boardId }: { readonly boardId: string }) {
  const session = useDesignSession();
  const snapshot = useDesignDocument((state) => state.snapshot);
  const [format, setFormat] = useState(rememberedCodeFormat.read);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the source is read from the current snapshot
  const source = useMemo(() => boardCodeSource(session, boardId), [session, snapshot, boardId]);
  const code = useMemo(() => (source ? exportCode(format, source.nodes, source.options) : ""), [source, format]);
  const close = () => session.editor.set({ codeBoard: null });
  if (!source) return null;

  const { name } = source.options;
  const label = codeFormatLabel(format);
  const lineCount = code.split("\n").length;

  async function copyCode() {
    rememberedCodeFormat.set(format);
    try {
      await navigator.clipboard.writeText(code);
    } catch {
      return showHint(session, "Copied as nothing: the clipboard refused");
    }
    showHint(session, `Copied as ${label}`);
    close();
  }

  function handleKeyDown(event: KeyboardEvent) {
    const step = STEPS[event.key];
    const isOnButton = event.target instanceof HTMLButtonElement && event.target.role !== "option";
    if (step === undefined && (event.key !== "Enter" || isOnButton)) return;
    event.preventDefault();
    if (step === undefined) return void copyCode();
    const index = CODE_FORMATS.findIndex(({ id }) => id === format) + step;
    setFormat(CODE_FORMATS.at(index % CODE_FORMATS.length)?.id ?? format);
  }

  return (
    <ModalLayer
      role="dialog"
      aria-modal
      aria-label={`Copy ${name} as code`}
      onClose={close}
      onKeyDown={handleKeyDown}
      focus={(panel) => panel}
      backdropClassName="items-center justify-center p-6"
      className="flex h-[min(38.75rem,90dvh)] w-full max-w-225 flex-col overflow-clip rounded-xl bg-card text-ink shadow-lg"
    >
      <header className="flex flex-none items-center gap-2 border-b py-2 pr-2 pl-4">
        <Code className="size-4 text-ink-tertiary" />
        <h2 className="min-w-0 flex-1 truncate font-semibold text-lg">Copy “{name}” as code</h2>
        <IconButton icon={<X />} label="Close" onClick={close} />
      </header>
      <div className="flex min-h-0 flex-1">
        <div role="listbox" aria-label="Language" className="w-60 flex-none overflow-y-auto border-r p-1.5">
          {CODE_FORMATS.map(({ id, label: title, detail }) => (
            <button
              key={id}
              type="button"
              role="option"
              aria-selected={id === format}
              tabIndex={id === format ? 0 : -1}
              className={classNames(
                "flex w-full items-center gap-2 rounded-sm px-2 py-1.5 text-start -outline-offset-2 transition-colors",
                id === format ? "bg-raised" : "hover:bg-raised",
              )}
              onClick={() => setFormat(id)}
            >
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium">{title}</span>
                <span className="block truncate text-ink-secondary text-sm">{detail}</span>
              </span>
              {id === format && <Check className="size-4 flex-none text-accent-text" />}
            </button>
          ))}
        </div>
        <section
          // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard
          tabIndex={0}
          aria-label="Code"
          className="min-w-0 flex-1 select-text overflow-auto bg-inset p-4 text-sm -outline-offset-2"
        >
          <pre className="m-0 font-mono leading-relaxed">{code}</pre>
        </section>
      </div>
      <footer className="flex flex-none items-center justify-end gap-2 border-t px-4 py-3">
        <p className="min-w-0 flex-1 truncate text-ink-secondary text-sm tabular-nums">
          {lineCount} lines · ↑↓ pick · Enter copy
        </p>
        <Button size="large" onClick={close}>
          Cancel
        </Button>
        <Button size="large" variant="accent" onClick={copyCode}>
          Copy {label}
        </Button>
      </footer>
    </ModalLayer>
  );
}
