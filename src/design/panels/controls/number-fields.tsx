import { safeStyleValue } from "@shared/design/style";
import { roundTo } from "@shared/design/values";
import { type KeyboardEvent, useId } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { withAsciiDigits } from "@/lib/language/ascii-digits";
import { pxNumber } from "../../model/css-values";
import { varNameOf } from "../../model/tokens/references";
import { BindVariableButton, BoundVariableChip } from "../tokens/variable-binding";
import { FIELD_BOX, FieldInput, FieldLabel, withMixedPlaceholder } from "./field-box";
import { useTextDraft } from "./use-text-draft";
import { useControlDrag } from "./use-undo-gesture";

const SHIFT_STEP = 10;
const ARROW_DIRECTIONS: Readonly<Record<string, number>> = { ArrowUp: 1, ArrowDown: -1 };
/** Matches a number with a decimal comma, such as "1,5". CSS accepts only a decimal point. */
const DECIMAL_COMMA = /^([+-]?\d*),(\d+[a-z%]*)$/i;
const NUMBER_WITH_UNIT = /^\s*([+-]?(?:\d+\.?\d*|\.\d+))([a-z%]*\s*$)?/i;

export interface NumberFieldProps {
  readonly label: string;
  /** The CSS value; null or undefined if the property is not set. */
  readonly value: string | null | undefined;
  /** The placeholder. While the field is empty, its number is the start value for dragging and the arrow keys. */
  readonly placeholder?: string;
  /**
   * Whether the unit `px` is hidden and added automatically: "16px" is shown as "16", and a number without a unit is
   * committed in pixels.
   */
  readonly px?: boolean;
  readonly disabled?: boolean;
  /** Whether the value can be bound to a number variable. `onCommit` then receives the `var()` reference. */
  readonly bindable?: boolean;
  /** The CSS value, for fields that display it in another form. */
  readonly bindValue?: string;
  /** Replaces `onCommit` for a bound variable's reference and, after unbinding, for the variable's value. */
  readonly onBind?: (value: string | null) => void;
  /** Receives the new value; null removes the property. */
  readonly onCommit: (value: string | null) => void;
}

/** A field for a CSS value. The user can type it, step it with the arrow keys, or drag its label. */
export function NumberField(props: NumberFieldProps) {
  const { label, px = false, disabled = false, bindable, bindValue, onCommit, onBind } = props;
  const { value, placeholder } = withMixedPlaceholder(props);
  const shown = String((px ? pxNumber(value ?? undefined) : null) ?? value ?? "");
  const commit = (text: string) => onCommit(committedValue(text, px));
  const draft = useTextDraft(shown, (typed) => {
    const text = withAsciiDigits(typed).replace(DECIMAL_COMMA, "$1.$2");
    if (text === "" || safeStyleValue(text) !== undefined) commit(text);
  });
  const start = disabled ? undefined : leadingQuantity(draft.value || placeholder);

  const scrub = useControlDrag({
    onStart: ({ clientX }) => start && { ...start, clientX },
    onMove({ clientX, shiftKey }, gesture, pressed) {
      const text = stepQuantity(pressed, clientX - pressed.clientX, shiftKey);
      if (text === shown) return;
      gesture.beforeCommit();
      commit(text);
    },
  });

  function handleKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    draft.onKeyDown(event);
    const isTyped = draft.value !== shown && !isImeComposing(event.nativeEvent);
    if (event.key === "Tab" && !event.shiftKey && isTyped) focusNextField(event);
    const direction = ARROW_DIRECTIONS[event.key];
    if (!direction || !start) return;
    event.preventDefault();
    commit(stepQuantity(start, direction, event.shiftKey));
  }

  const binding = bindable &&
    !disabled && { px, value: bindValue ?? committedValue(shown, px) ?? "", onPick: onBind ?? onCommit };
  if (binding && varNameOf(shown)) {
    return (
      <div className={`${FIELD_BOX} group/field pe-0.5!`}>
        <FieldLabel>{label}</FieldLabel>
        <BoundVariableChip {...binding} />
      </div>
    );
  }
  return (
    <div className={`${FIELD_BOX} group/field relative`}>
      <FieldLabel title={start && "Drag to change"} className={start && "cursor-ew-resize touch-none"} {...scrub}>
        {label}
      </FieldLabel>
      <FieldInput
        aria-label={label}
        placeholder={placeholder}
        disabled={disabled}
        {...draft}
        onKeyDown={handleKeyDown}
      />
      {binding && <BindVariableButton {...binding} />}
    </div>
  );
}

/**
 * Moves the focus to the section's next text field instead of a button before it, because a number that the user
 * types on a button would be lost.
 */
function focusNextField(event: KeyboardEvent<HTMLInputElement>): void {
  const section = event.currentTarget.closest("section");
  const fields = [...(section?.querySelectorAll<HTMLInputElement>("input[type=text]:enabled") ?? [])];
  const next = fields[fields.indexOf(event.currentTarget) + 1];
  if (!next) return;
  event.preventDefault();
  next.focus();
  next.select();
}

export interface IntegerFieldProps {
  readonly label: string;
  readonly value: number;
  readonly min?: number;
  readonly onCommit: (value: number) => void;
}

/**
 * A field for whole numbers. Fractions are rounded. If the input is not a number or is below `min`, the field shows the
 * previous value again.
 */
export function IntegerField({ label, value, min = Number.NEGATIVE_INFINITY, onCommit }: IntegerFieldProps) {
  const id = useId();
  const draft = useTextDraft(String(value), (text) => {
    const number = text === "" ? Number.NaN : roundTo(Number(withAsciiDigits(text)), 0);
    if (Number.isFinite(number) && number >= min && number !== value) onCommit(number);
  });
  return (
    <label htmlFor={id} className={FIELD_BOX}>
      <FieldLabel>{label}</FieldLabel>
      <FieldInput id={id} inputMode="numeric" {...draft} />
    </label>
  );
}

interface Quantity {
  readonly number: number;
  readonly unit: string;
}

/**
 * Parses the number and unit at the start of a value. Stepping keeps the unit, so that "50%" becomes "51%" and not 51
 * pixels.
 */
function leadingQuantity(text = ""): Quantity | undefined {
  const [, digits, unit = ""] = NUMBER_WITH_UNIT.exec(text) ?? [];
  return digits === undefined ? undefined : { number: Number(digits), unit: unit.trim() };
}

function stepQuantity({ number, unit }: Quantity, steps: number, isShiftHeld: boolean): string {
  return `${roundTo(number + steps * (isShiftHeld ? SHIFT_STEP : 1), 2)}${unit}`;
}

function committedValue(text: string, px: boolean): string | null {
  if (text === "") return null;
  return px && Number.isFinite(Number(text)) ? `${Number(text)}px` : text;
}
