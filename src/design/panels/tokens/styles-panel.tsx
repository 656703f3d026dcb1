import { fontFamilies, fontStack } from "@shared/design/fonts/catalog";
import { useState } from "react";
import { classNames } from "@/ui/class-names";
import {
  addTextStyle,
  createColorStyle,
  deleteColorStyle,
  deleteTextStyle,
  renameColorStyle,
  renameTextStyle,
  setColorStyle,
  setTextStyle,
} from "../../actions/styles";
import { toHexColor, withHash } from "../../model/hex-color";
import { type ColorStyle, colorStylesOf, isColorValue } from "../../model/tokens/color-styles";
import { tokenLabel } from "../../model/tokens/style-names";
import { type TextStyle, textStyleSummary, textStylesOf, WEIGHT_OPTIONS } from "../../model/tokens/text-styles";
import { useDesignSession } from "../../session-context";
import { DropdownField } from "../controls/choice-fields";
import { NumberField } from "../controls/number-fields";
import { FieldPairs, Note } from "../properties/section";
import { FontPicker } from "../properties/typography/font-picker";
import { ResolvedSwatch } from "./resolved-swatch";
import { FormField, SmallForm } from "./small-form";
import { RemoveButton, RowInput, THEME_BADGE, THEME_ROW, ThemeList } from "./theme-list";
import { useResolvedValue, useTokens } from "./use-tokens";

interface ModeProps {
  readonly mode: string;
}

/** Lists the text and colour styles with their values in one mode. */
export function StylesPanel({ mode }: ModeProps) {
  const session = useDesignSession();
  const tokens = useTokens();
  const rowKeys = useRowKeys();
  const [openSlug, setOpenSlug] = useState<string>();
  /** The style that was just added, until its name has the focus. */
  const [addedSlug, setAddedSlug] = useState<string>();
  const [isAddingColor, setAddingColor] = useState(false);
  function addStyle() {
    const slug = addTextStyle(session);
    setOpenSlug(slug);
    setAddedSlug(slug);
  }
  return (
    <>
      <ThemeList
        title="Text styles"
        addLabel="Add text style"
        onAdd={addStyle}
        empty={<Note>Select a text, then pick Create text style at the top of Typography.</Note>}
        items={textStylesOf(tokens, mode)}
      >
        {(style) => (
          <TextStyleRow
            key={rowKeys.keyOf(style.slug)}
            {...style}
            mode={mode}
            isOpen={style.slug === openSlug}
            isAdded={style.slug === addedSlug}
            onNameFocus={() => setAddedSlug(undefined)}
            onToggle={() => setOpenSlug(style.slug === openSlug ? undefined : style.slug)}
            onRename={(name) => {
              const slug = renameTextStyle(session, style.slug, name);
              rowKeys.rename(style.slug, slug);
              if (style.slug === openSlug) setOpenSlug(slug);
            }}
          />
        )}
      </ThemeList>
      <ThemeList
        title="Color styles"
        addLabel="Add color style"
        onAdd={() => setAddingColor(true)}
        form={isAddingColor && <AddColorStyleForm onClose={() => setAddingColor(false)} />}
        empty={<Note>Pick the styles button next to any color, then Create color style.</Note>}
        items={colorStylesOf(tokens, mode)}
      >
        {(style) => (
          <ColorStyleRow
            key={rowKeys.keyOf(style.token)}
            {...style}
            mode={mode}
            onRename={(name) => rowKeys.rename(style.token, renameColorStyle(session, style.token, name))}
          />
        )}
      </ThemeList>
    </>
  );
}

let nextRowKey = 0;

/**
 * Returns keys that stay the same when a style gets another name, and with it another token. With a new key, the row
 * would lose the focus that has just moved to its next field.
 */
function useRowKeys() {
  const [keys] = useState(() => new Map<string, number>());
  function keyOf(id: string): number {
    const key = keys.get(id) ?? nextRowKey++;
    keys.set(id, key);
    return key;
  }
  function rename(from: string, to: string): void {
    const key = keyOf(from);
    keys.delete(from);
    keys.set(to, key);
  }
  return { keyOf, rename };
}

interface TextStyleRowProps extends TextStyle, ModeProps {
  readonly isOpen: boolean;
  /** Whether the name gets the focus when the row appears. */
  readonly isAdded: boolean;
  readonly onNameFocus: () => void;
  readonly onToggle: () => void;
  readonly onRename: (name: string) => void;
}

function TextStyleRow(props: TextStyleRowProps) {
  const { slug, name, values, mode, isOpen, isAdded, onNameFocus, onToggle, onRename } = props;
  const session = useDesignSession();
  const { "font-family": fontFamily, ...sizes } = values;
  function setProperty(property: string, value: string | null) {
    if (value === null || CSS.supports(property, value)) setTextStyle(session, slug, property, value, mode);
  }
  const fieldProps = (property: string) => ({
    value: values[property],
    onCommit: (value: string | null) => setProperty(property, value),
  });
  return (
    <>
      <div className={THEME_ROW}>
        <button
          type="button"
          title="Edit"
          aria-label={`Edit ${name}`}
          aria-expanded={isOpen}
          className={`${THEME_BADGE} before:content-['Aa'] hover:bg-raised-hover aria-expanded:bg-accent-tint`}
          style={{ fontFamily, fontWeight: values["font-weight"] }}
          onClick={onToggle}
        />
        <RowInput autoFocus={isAdded} label="Text style name" value={name} onFocus={onNameFocus} onCommit={onRename} />
        <span className="max-w-20 truncate text-ink-secondary text-xs tabular-nums">{textStyleSummary(sizes)}</span>
        <DeleteStyleButton name={name} onClick={() => deleteTextStyle(session, slug)} />
      </div>
      {isOpen && (
        <div className="flex flex-col gap-2 px-3 pt-1 pb-2">
          <FontPicker
            value={fontFamilies(fontFamily)[0] ?? ""}
            onCommit={(family) => setProperty("font-family", fontStack(family) || null)}
          />
          <FieldPairs>
            <DropdownField
              label="Weight"
              value={values["font-weight"] ?? "400"}
              options={WEIGHT_OPTIONS}
              onChange={(weight) => setProperty("font-weight", weight)}
            />
            <NumberField label="Size" placeholder="16" px {...fieldProps("font-size")} />
            <NumberField label="Line" placeholder="Auto" {...fieldProps("line-height")} />
            <NumberField label="Track" placeholder="0" px {...fieldProps("letter-spacing")} />
          </FieldPairs>
        </div>
      )}
    </>
  );
}

interface ColorStyleRowProps extends ColorStyle, ModeProps {
  readonly onRename: (name: string) => void;
}

function ColorStyleRow({ token, value, inherited, mode, onRename }: ColorStyleRowProps) {
  const session = useDesignSession();
  const label = tokenLabel(token);
  const setValue = (color: string) => setColorStyle(session, token, color, mode);
  return (
    <div className={THEME_ROW}>
      <ColorWell color={value} onChange={setValue} />
      <RowInput label="Color style name" value={label} onCommit={onRename} />
      <RowInput
        label={`${label} value`}
        value={value}
        className={classNames(
          "text-xs tabular-nums",
          (inherited || !mode) && "text-ink-secondary",
          inherited && "italic",
        )}
        onCommit={(text) => {
          const color = withHash(text);
          if (isColorValue(color) || (mode && CSS.supports("color", color))) setValue(color);
        }}
      />
      <DeleteStyleButton name={label} onClick={() => deleteColorStyle(session, token)} />
    </div>
  );
}

function DeleteStyleButton({ name, onClick }: { readonly name: string; readonly onClick: () => void }) {
  return <RemoveButton label={`Delete ${name}`} title={`Delete ${name} (layers keep its look)`} onClick={onClick} />;
}

interface ColorWellProps {
  readonly color: string;
  /**
   * The colour with which the picker starts if the current one cannot be converted to hexadecimal. Without a fallback,
   * such a colour can only be typed.
   */
  readonly fallback?: string;
  readonly onChange: (color: string) => void;
}

function ColorWell({ color, fallback, onChange }: ColorWellProps) {
  const hex = toHexColor(useResolvedValue(color)) ?? fallback;
  return (
    <span className="relative grid size-6 flex-none place-items-center rounded-sm outline-focus has-focus-visible:outline-2">
      <ResolvedSwatch color={color} className="size-5" />
      {hex && (
        <input
          type="color"
          aria-label="Pick a color"
          className="absolute inset-0 size-6 cursor-pointer opacity-0"
          value={hex}
          onChange={(event) => onChange(event.target.value)}
        />
      )}
    </span>
  );
}

function AddColorStyleForm({ onClose }: { readonly onClose: () => void }) {
  const session = useDesignSession();
  const [name, setName] = useState("");
  const [typedColor, setColor] = useState("#e8407f");
  const color = withHash(typedColor.trim());
  function addStyle() {
    createColorStyle(session, name.trim(), color);
    onClose();
  }
  return (
    <SmallForm isValid={name.trim() !== "" && isColorValue(color)} onSubmit={addStyle} onCancel={onClose}>
      <FormField autoFocus label="Color style name" placeholder="Brand" value={name} onChange={setName} />
      <FormField label="Color" value={typedColor} onChange={setColor}>
        <ColorWell color={color} fallback="#000000" onChange={setColor} />
      </FormField>
    </SmallForm>
  );
}
