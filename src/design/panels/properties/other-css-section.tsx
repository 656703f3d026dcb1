import { Plus, X } from "lucide-react";
import { useState } from "react";
import { BACKGROUND_PROPERTIES } from "../../model/paint/fills";
import { IconToggle } from "../controls/choice-fields";
import { FIELD_BOX, FieldInput } from "../controls/field-box";
import { InlineTextInput } from "../controls/text-fields";
import { useTextDraft } from "../controls/use-text-draft";
import { Note, Section } from "./section";
import type { StyleSectionProps } from "./section-props";

/** The properties that have controls elsewhere and are therefore not listed. */
const COVERED_PROPERTIES: ReadonlySet<string> = new Set([
  ...["left", "top", "position", "transform", "width", "height", "flex", "flex-grow", "flex-shrink"],
  ...["min-width", "min-height", "max-width", "max-height"],
  ...["display", "flex-direction", "flex-wrap", "gap", "align-items", "justify-content", "overflow"],
  ...["padding", "padding-top", "padding-right", "padding-bottom", "padding-left"],
  ...BACKGROUND_PROPERTIES,
  ...["object-fit", "object-position", "animation"],
  ...["border-radius", "opacity", "mix-blend-mode", "border", "box-shadow", "filter", "backdrop-filter"],
]);
/** The properties that have controls on texts only. Frames and artboards pass them on to the texts in them. */
const TEXT_PROPERTIES: ReadonlySet<string> = new Set([
  ...["font-family", "font-weight", "font-size", "line-height", "letter-spacing"],
  ...["text-align", "text-transform", "text-decoration", "color"],
]);

const DECLARATION = /^([a-z\d-]+)\s*:\s*(.+?)\s*;?$/is;

export function OtherCssSection({ node: { id, type, style }, onStyle }: StyleSectionProps) {
  const [isAdding, setAdding] = useState(false);
  const isCovered = (property: string) =>
    COVERED_PROPERTIES.has(property) || (type === "text" && TEXT_PROPERTIES.has(property));
  const entries = Object.entries(style).filter(([property]) => !isCovered(property));
  const setProperty = (property: string, value: string | null) =>
    onStyle({ [property]: value }, `other:${id}:${property}`);

  function addDeclaration(declaration: string) {
    const [, name, value] = DECLARATION.exec(declaration) ?? [];
    // The names of custom properties are case-sensitive.
    if (name && value) onStyle({ [name.startsWith("--") ? name : name.toLowerCase()]: value }, `other:${id}`);
  }

  const action = <IconToggle label="Add a CSS property" icon={<Plus />} onClick={() => setAdding(true)} />;
  return (
    <Section title="Other styles" action={action}>
      {entries.map(([property, value]) => (
        <div
          key={property}
          className="group -me-1.5 grid grid-cols-[minmax(0,1fr)_minmax(0,1fr)_auto] items-center gap-1"
        >
          <span className="wrap-anywhere font-mono text-ink-secondary text-xs">{property}:</span>
          <InlineTextInput label={property} value={value} onCommit={(text) => setProperty(property, text)} />
          <IconToggle
            label={`Remove ${property}`}
            icon={<X />}
            className="opacity-0 focus-visible:opacity-100 group-hover:opacity-100"
            onClick={() => setProperty(property, null)}
          />
        </div>
      ))}
      {isAdding && <DeclarationInput onCommit={addDeclaration} onClose={() => setAdding(false)} />}
      {!isAdding && entries.length === 0 && <Note>Any CSS the panels above don't cover.</Note>}
    </Section>
  );
}

interface DeclarationInputProps {
  readonly onCommit: (text: string) => void;
  readonly onClose: () => void;
}

function DeclarationInput({ onCommit, onClose }: DeclarationInputProps) {
  const draft = useTextDraft("", onCommit);
  return (
    <div className={FIELD_BOX}>
      <FieldInput
        autoFocus
        aria-label="CSS property"
        placeholder="text-wrap: balance"
        className="font-mono text-xs"
        {...draft}
        onBlur={() => {
          draft.onBlur();
          onClose();
        }}
      />
    </div>
  );
}
