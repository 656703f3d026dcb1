import { toHexColor, withAlphaOf, withHash } from "../../model/hex-color";
import { ColorStylePicker } from "../tokens/color-style-picker";
import { ResolvedSwatch } from "../tokens/resolved-swatch";
import { useResolvedValue } from "../tokens/use-tokens";
import { FIELD_BOX, FieldInput, withMixedPlaceholder } from "./field-box";
import { useTextDraft } from "./use-text-draft";

export interface ColorFieldProps {
  /** The accessible name, which is also the placeholder. */
  readonly label: string;
  /** The current value, which can be any CSS colour. */
  readonly value: string | null | undefined;
  /** Receives the new colour; null removes the property. */
  readonly onCommit: (color: string | null) => void;
}

/** A field for a colour, which the user can type or choose with the colour picker behind its swatch. */
export function ColorField({ label, onCommit, ...props }: ColorFieldProps) {
  const { value, placeholder } = withMixedPlaceholder({ ...props, placeholder: label });
  const draft = useTextDraft(value ?? "", (text) => onCommit(withHash(text) || null));
  const color = useResolvedValue(draft.value);
  return (
    <div className={FIELD_BOX}>
      <span className="relative flex-none">
        <ResolvedSwatch color={draft.value} />
        <input
          type="color"
          aria-label={`${label} picker`}
          className="absolute -inset-1 size-6 cursor-pointer opacity-0"
          value={toHexColor(color) ?? "#000000"}
          onChange={(event) => onCommit(withAlphaOf(color, event.target.value))}
        />
      </span>
      <FieldInput aria-label={label} placeholder={placeholder} {...draft} />
      <ColorStylePicker value={draft.value} onPick={onCommit} />
    </div>
  );
}
