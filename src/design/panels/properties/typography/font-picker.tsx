import { isGoogleFont } from "@shared/design/fonts/catalog";
import { clamp } from "@shared/values/clamp";
import { ChevronDown } from "lucide-react";
import { Fragment, type KeyboardEvent, useEffect, useId, useRef, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { LayerPortal } from "@/ui/layer";
import { usePlacement } from "@/ui/use-placement";
import { ensureFontLoaded } from "../../../fonts/font-loader";
import { markUndoStep } from "../../../model/document/commit-keys";
import { FIELD_BOX, FieldInput, withMixedPlaceholder } from "../../controls/field-box";
import { useTextDraft } from "../../controls/use-text-draft";
import { type FontRow, fontRows, rowForText } from "./font-rows";

interface FontPickerProps {
  /** The name of the current font family; empty for none. */
  readonly value: string;
  readonly onCommit: (name: string) => void;
}

const ARROW_STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/** A field for a font family. The user can choose one from the lists or type any name. */
export function FontPicker({ onCommit, ...props }: FontPickerProps) {
  const { value, placeholder } = withMixedPlaceholder({ ...props, placeholder: "Inherited" });
  const id = useId();
  const box = useRef<HTMLLabelElement>(null);
  /**
   * The index of the highlighted row, which Enter selects; null while the list is closed, -1 if none is highlighted.
   */
  const [highlight, setHighlight] = useState<number | null>(null);
  const isPicking = useRef(false);
  const commit = (name: string) => name !== value && onCommit(name);
  const draft = useTextDraft(value, (text) => isPicking.current || commit(resolveTypedFont(text, value)));
  const rows = highlight === null ? [] : fontRows(draft.value, value);
  const highlighted = rows[highlight ?? -1];

  function pickFont({ name }: FontRow) {
    isPicking.current = true;
    draft.ref.current?.blur();
    isPicking.current = false;
    if (name === value) return;
    markUndoStep();
    onCommit(name);
  }

  function handleKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    if (isImeComposing(event.nativeEvent)) return;
    const step = ARROW_STEPS[event.key];
    if (step) {
      event.preventDefault();
      setHighlight(clamp((highlight ?? -1) + step, 0, rows.length - 1));
    }
    if (event.key === "Enter" && highlighted) pickFont(highlighted);
    draft.onKeyDown(event);
  }

  return (
    <>
      <label ref={box} htmlFor={`${id}input`} className={FIELD_BOX}>
        <FieldInput
          id={`${id}input`}
          role="combobox"
          aria-label="Font"
          aria-autocomplete="list"
          aria-expanded={rows.length > 0}
          aria-controls={rows.length > 0 ? id : undefined}
          aria-activedescendant={highlighted && `${id}${highlight}`}
          placeholder={placeholder}
          {...draft}
          onFocus={({ target }) => {
            target.select();
            setHighlight(fontRows(value, value).findIndex(({ name }) => name === value));
          }}
          onChange={(event) => {
            draft.onChange(event);
            const text = event.target.value.trim();
            setHighlight(text === "" ? -1 : rowForText(fontRows(text, value), text));
          }}
          onBlur={() => {
            setHighlight(null);
            draft.onBlur();
          }}
          onKeyDown={handleKeyDown}
        />
        <ChevronDown className="size-3 flex-none text-ink-tertiary" />
      </label>
      {rows.length > 0 && (
        <FontList
          id={id}
          anchor={box}
          rows={rows}
          current={value}
          highlighted={highlighted}
          onHighlight={setHighlight}
          onPick={pickFont}
        />
      )}
    </>
  );
}

function resolveTypedFont(text: string, current: string): string {
  const rows = fontRows(text, current);
  return text === "" ? "" : (rows[rowForText(rows, text)]?.name ?? text);
}

interface FontListProps {
  readonly id: string;
  readonly anchor: { readonly current: HTMLElement | null };
  readonly rows: readonly FontRow[];
  readonly current: string;
  readonly highlighted: FontRow | undefined;
  readonly onHighlight: (index: number) => void;
  readonly onPick: (row: FontRow) => void;
}

function FontList({ id, anchor, rows, current, highlighted, onHighlight, onPick }: FontListProps) {
  const list = useRef<HTMLDivElement>(null);
  usePlacement(list, () => anchor.current?.getBoundingClientRect(), { side: "bottom", align: "start", gap: 4 });
  const highlightedName = highlighted?.name ?? "";
  useEffect(() => {
    list.current?.querySelector("[aria-selected='true']")?.scrollIntoView({ block: "nearest" });
    if (isGoogleFont(highlightedName)) ensureFontLoaded({ name: highlightedName, weights: [400], italic: false });
  }, [highlightedName]);

  return (
    <LayerPortal>
      <div
        ref={list}
        id={id}
        role="listbox"
        aria-label="Fonts"
        className="fixed top-0 left-0 z-50 max-h-72 w-(--anchor-width) scroll-pt-8 overflow-y-auto overscroll-contain rounded-lg bg-card p-1 shadow-md"
        onMouseDown={(event) => event.preventDefault()}
      >
        {rows.map((row, index) => (
          <Fragment key={row.name}>
            {row.group !== rows[index - 1]?.group && (
              <div aria-hidden className="px-2 pt-2 pb-1 font-medium text-ink-secondary text-xs">
                {row.group}
              </div>
            )}
            {/* biome-ignore lint/a11y/useKeyWithClickEvents: the input keeps the focus and handles the keys */}
            <div
              id={`${id}${index}`}
              role="option"
              tabIndex={-1}
              aria-selected={row === highlighted}
              className="flex h-control items-center justify-between gap-2 rounded-sm px-2 aria-selected:bg-raised"
              onPointerMove={() => onHighlight(index)}
              onClick={() => onPick(row)}
            >
              <span className="truncate" style={{ fontFamily: row.group && `"${row.name}", system-ui, sans-serif` }}>
                {row.group ? row.name : `Use "${row.name}"`}
              </span>
              {row.name === current && <span className="text-ink-secondary text-xs">Current</span>}
            </div>
          </Fragment>
        ))}
      </div>
    </LayerPortal>
  );
}
