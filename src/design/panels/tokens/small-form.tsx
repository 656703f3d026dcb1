import { type ComponentProps, type ReactNode, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useReturnFocus } from "@/ui/layer";
import { FIELD_BOX, FieldInput } from "../controls/field-box";

/** The text of the submit button if the form would change an existing item. */
export const REPLACE = "Replace existing";

interface SmallFormProps {
  /** The text of the submit button. */
  readonly action?: string;
  readonly isValid: boolean;
  readonly className?: string;
  readonly onSubmit: () => void;
  /** Called on cancellation. If set, the form has a Cancel button, and Escape cancels too. */
  readonly onCancel?: () => void;
  readonly children: ReactNode;
}

export function SmallForm({ action = "Add", isValid, className, onSubmit, onCancel, children }: SmallFormProps) {
  useReturnFocus();
  return (
    <form
      className={classNames("flex flex-col gap-2", className)}
      onSubmit={(event) => {
        event.preventDefault();
        if (isValid) onSubmit();
      }}
      onKeyDown={(event) => {
        if (event.key !== "Escape" || !onCancel || isImeComposing(event.nativeEvent)) return;
        event.stopPropagation();
        onCancel();
      }}
    >
      {children}
      <div className="flex gap-2 text-sm *:flex-1">
        <Button type="submit" variant="accent" disabled={!isValid}>
          {action}
        </Button>
        {onCancel && <Button onClick={onCancel}>Cancel</Button>}
      </div>
    </form>
  );
}

interface FormFieldProps extends Omit<ComponentProps<"input">, "onChange"> {
  readonly label: string;
  readonly onChange: (text: string) => void;
}

/** A field with a label. `children` are rendered before the input. */
export function FormField({ label, onChange, children, ...inputProps }: FormFieldProps) {
  return (
    <div className={FIELD_BOX}>
      {children}
      <FieldInput aria-label={label} onChange={(event) => onChange(event.target.value)} {...inputProps} />
    </div>
  );
}

export interface NameFormProps extends Pick<SmallFormProps, "action" | "className" | "onCancel"> {
  readonly label: string;
  readonly placeholder: string;
  /** Converts the typed text to a name. The form cannot be submitted if the result is empty. */
  readonly toName?: (text: string) => string;
  /** Whether an item with this name exists, which submitting the form would change. The submit button then says so. */
  readonly isTaken?: (name: string) => boolean;
  readonly onSubmit: (name: string) => void;
}

export function NameForm({
  label,
  placeholder,
  toName = (text) => text.trim(),
  isTaken = () => false,
  action,
  onSubmit,
  ...formProps
}: NameFormProps) {
  const [text, setText] = useState("");
  const name = toName(text);
  return (
    <SmallForm
      {...formProps}
      action={isTaken(name) ? REPLACE : action}
      isValid={name !== ""}
      onSubmit={() => onSubmit(name)}
    >
      <FormField autoFocus label={label} placeholder={placeholder} value={text} onChange={setText} />
    </SmallForm>
  );
}
