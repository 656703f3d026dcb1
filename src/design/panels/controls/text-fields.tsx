import { useEffect, useId } from "react";
import { FIELD_BOX, FieldInput, FieldLabel, withMixedPlaceholder } from "./field-box";
import { useTextDraft } from "./use-text-draft";

export interface TextFieldProps {
  /** The label, which is also the accessible name. */
  readonly label: string;
  readonly value: string;
  readonly placeholder?: string;
  /** The id of a `datalist` with suggestions. */
  readonly list?: string;
  /** Whether the input gets the focus when it appears, with its text selected. */
  readonly autoFocus?: boolean;
  /** Receives the trimmed text, which may be empty. */
  readonly onCommit: (text: string) => void;
}

/** An input without a visible label. */
export function InlineTextInput({ label, onCommit, ...props }: TextFieldProps) {
  const { value, ...inputProps } = withMixedPlaceholder(props);
  return (
    <div className={FIELD_BOX}>
      <FieldInput aria-label={label} {...inputProps} {...useTextDraft(value, onCommit)} />
    </div>
  );
}

export function LabeledTextField({ label, value, onCommit, ...inputProps }: TextFieldProps) {
  const id = useId();
  const draft = useTextDraft(value, onCommit);
  const { autoFocus } = inputProps;
  const { ref } = draft;
  useEffect(() => {
    if (autoFocus) ref.current?.select();
  }, [autoFocus, ref]);
  return (
    <label htmlFor={id} className={FIELD_BOX}>
      <FieldLabel>{label}</FieldLabel>
      <FieldInput id={id} {...inputProps} {...draft} />
    </label>
  );
}
