import type { DesignComponentProperty, DesignNode } from "@shared/design/types";
import { Plus, X } from "lucide-react";
import { type ComponentProps, type ReactNode, useState } from "react";
import { Button } from "@/ui";
import type { ComponentOption } from "../../actions/components";
import {
  addProperty,
  addVariantProperty,
  propertyLayers,
  removeVariantProperty,
  setPreferredComponents,
} from "../../model/components/edit-main";
import type { PropertyType } from "../../model/components/property-layers";
import { isComponentSet, variantProperties, variantsOf } from "../../model/components/variants";
import { DropdownField, IconToggle } from "../controls/choice-fields";
import { InlineTextInput } from "../controls/text-fields";
import { RemoveButton } from "../tokens/theme-list";
import { type ChangeLayer, componentOptionLabel } from "./component-options";

const PROPERTY_TEXTS = {
  boolean: { effect: "Shows", prompt: "Show or hide…" },
  instance: { effect: "Swaps", prompt: "Swap the instance…" },
  text: { effect: "Text of", prompt: "Fill the text of…" },
};

interface EditorProps {
  readonly main: DesignNode;
  readonly change: ChangeLayer;
  readonly onAddVariant: () => void;
  readonly onRename: (from: string, text: string) => void;
  /** Removes a property that is not a variant property. */
  readonly onRemove: (name: string) => void;
  readonly components: readonly ComponentOption[];
}

export function ComponentPropertiesEditor({ main, change, onAddVariant, onRename, onRemove, components }: EditorProps) {
  const [adding, setAdding] = useState<PropertyType>();
  const [openName, setOpenName] = useState<string>();
  const axes = variantProperties(main);
  const isSet = isComponentSet(main);
  const offered = components.filter(({ loops }) => !loops);
  const hasLayersFor = (type: PropertyType) => propertyLayers(main, type).length > 0;
  return (
    <>
      {isSet && <Subheading>Variants · {variantsOf(main).length}</Subheading>}
      {axes.map(({ name, options }) => (
        <PropertyRow
          key={name}
          name={name}
          detail={options.join(", ")}
          onRename={(text) => onRename(name, text)}
          onRemove={axes.length > 1 ? () => change((set) => removeVariantProperty(set, name)) : undefined}
        />
      ))}
      {main.properties && <Subheading>Properties</Subheading>}
      {main.properties?.map((property) => (
        <div key={property.name} className="flex flex-col gap-1">
          <PropertyRow
            name={property.name}
            detail={`${PROPERTY_TEXTS[property.type].effect} ${property.layer}`}
            onRename={(text) => onRename(property.name, text)}
            onRemove={() => onRemove(property.name)}
          />
          {property.type === "instance" && offered.length > 0 && (
            <PreferredComponents
              property={property}
              offered={offered}
              isOpen={openName === property.name}
              onToggle={() => setOpenName(openName === property.name ? undefined : property.name)}
              onChange={(refs) => change((node) => setPreferredComponents(node, property.name, refs))}
            />
          )}
        </div>
      ))}
      {adding && (
        <div className="grid grid-cols-[minmax(0,1fr)_auto] items-center gap-1">
          <DropdownField
            label="Layer"
            value={PROPERTY_TEXTS[adding].prompt}
            options={propertyLayers(main, adding).map((name) => ({ value: name, label: name }))}
            onChange={(layer) => {
              change((node) => addProperty(node, adding, layer));
              setAdding(undefined);
            }}
          />
          <IconToggle label="Cancel" icon={<X />} onClick={() => setAdding(undefined)} />
        </div>
      )}
      <div className="flex flex-wrap gap-1 text-xs">
        <AddButton onClick={onAddVariant}>Variant</AddButton>
        {isSet && <AddButton onClick={() => change(addVariantProperty)}>Variant property</AddButton>}
        <AddButton disabled={!hasLayersFor("boolean")} onClick={() => setAdding("boolean")}>
          Toggle
        </AddButton>
        <AddButton disabled={!hasLayersFor("text")} onClick={() => setAdding("text")}>
          Text
        </AddButton>
        {hasLayersFor("instance") && (
          <AddButton
            title="Let instances swap a nested instance for another component"
            onClick={() => setAdding("instance")}
          >
            Instance swap
          </AddButton>
        )}
      </div>
    </>
  );
}

function Subheading({ children }: { readonly children: ReactNode }) {
  return <h3 className="pt-1 font-medium text-ink-secondary text-xs">{children}</h3>;
}

function AddButton(props: ComponentProps<typeof Button>) {
  return <Button icon={<Plus className="size-3" />} className="h-control! gap-1! px-2!" {...props} />;
}

interface PropertyRowProps {
  readonly name: string;
  readonly detail: string;
  readonly onRename: (text: string) => void;
  readonly onRemove?: () => void;
}

function PropertyRow({ name, detail, onRename, onRemove }: PropertyRowProps) {
  return (
    <div className="group/row grid grid-cols-[5.5rem_minmax(0,1fr)_auto] items-center">
      <InlineTextInput label="Property name" value={name} onCommit={onRename} />
      <span title={detail} className="truncate ps-2 text-ink-secondary text-xs">
        {detail}
      </span>
      {onRemove && <RemoveButton label={`Remove ${name}`} onClick={onRemove} />}
    </div>
  );
}

interface PreferredComponentsProps {
  readonly property: DesignComponentProperty;
  readonly offered: readonly ComponentOption[];
  readonly isOpen: boolean;
  readonly onToggle: () => void;
  readonly onChange: (refs: readonly string[]) => void;
}

function PreferredComponents({
  property: { preferred = [] },
  offered,
  isOpen,
  onToggle,
  onChange,
}: PreferredComponentsProps) {
  return (
    <>
      <Button
        variant="plain"
        title="Preferred components: the ones its picker offers first"
        aria-expanded={isOpen}
        className="h-6! self-start px-2! text-xs"
        onClick={onToggle}
      >
        {preferred.length > 0 ? `${preferred.length} preferred` : "Preferred"}
      </Button>
      {isOpen &&
        offered.map((option) => (
          <label key={option.ref} className="flex h-6 items-center gap-2 px-2 text-sm">
            <input
              type="checkbox"
              className="accent-accent"
              checked={preferred.includes(option.ref)}
              onChange={({ target }) =>
                onChange(target.checked ? [...preferred, option.ref] : preferred.filter((ref) => ref !== option.ref))
              }
            />
            <span className="truncate">{componentOptionLabel(option)}</span>
          </label>
        ))}
    </>
  );
}
