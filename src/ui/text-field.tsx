import { ChevronsUpDown, Search } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { classNames } from "./class-names";

const FIELD =
  "rounded-md border border-control bg-card text-ink outline-focus -outline-offset-1 transition-colors has-[:is(input,select,textarea):disabled]:opacity-45 has-[[aria-invalid=true]]:border-danger has-[:is(input,select,textarea):focus]:outline-2";

const INPUT = "min-w-0 flex-1 bg-transparent outline-none disabled:cursor-not-allowed";

export interface TextFieldProps extends ComponentProps<"input"> {
  /** The accessible name, for a field without a `<label>`. */
  readonly label?: string;
  readonly icon?: ReactNode;
  /** Rendered inside the field at its end, such as a unit or a small button. */
  readonly trailing?: ReactNode;
}

/** `className` applies to the wrapper, not to the input. */
export function TextField({ label, icon, trailing, className, ...inputProps }: TextFieldProps) {
  return (
    <span className={classNames("flex h-button items-center gap-2 px-2.5", FIELD, className)}>
      {icon && <span className="text-ink-tertiary">{icon}</span>}
      <input type="text" aria-label={label} className={INPUT} {...inputProps} />
      {trailing}
    </span>
  );
}

/** A borderless text field with a search icon. */
export function SearchField({ label, className, ...inputProps }: Omit<TextFieldProps, "icon">) {
  return (
    <TextField
      type="search"
      label={label}
      icon={<Search />}
      className={classNames("border-transparent! bg-raised!", className)}
      {...inputProps}
    />
  );
}

export interface TextAreaProps extends ComponentProps<"textarea"> {
  readonly label?: string;
  /** Lets the user drag the field taller. */
  readonly resizable?: boolean;
}

/** Without `rows`, the field is as tall as its text. */
export function TextArea({ label, resizable = false, className, ...areaProps }: TextAreaProps) {
  const isAsTallAsText = areaProps.rows === undefined;
  return (
    <span
      className={classNames(
        "flex px-2.5",
        isAsTallAsText ? "min-h-button items-center py-1" : "py-1.5",
        FIELD,
        className,
      )}
    >
      <textarea
        aria-label={label}
        className={classNames(
          resizable ? "resize-y" : "resize-none",
          isAsTallAsText && "field-sizing-content max-h-40",
          INPUT,
        )}
        {...areaProps}
      />
    </span>
  );
}

export interface SelectFieldProps extends ComponentProps<"select"> {
  readonly label?: string;
}

/** A styled native select; its children are `<option>`s. */
export function SelectField({ label, className, ...selectProps }: SelectFieldProps) {
  return (
    <span className={classNames("relative flex h-button items-center", FIELD, className)}>
      <select
        aria-label={label}
        className={classNames("h-full appearance-none truncate rounded-md pr-8 pl-2.5", INPUT)}
        {...selectProps}
      />
      <ChevronsUpDown className="pointer-events-none absolute right-2.5 size-3.5 text-ink-tertiary" />
    </span>
  );
}
