import type { DesignNode } from "@shared/design/types";
import { Button, Switch } from "@/ui";
import type { ComponentOption } from "../../actions/components";
import { instancePropertyControls, type PropertyControl, setInstanceProp } from "../../model/components/edit-instance";
import { hiddenOverrides, withoutOverrides } from "../../model/components/overrides";
import { DropdownField } from "../controls/choice-fields";
import { InlineTextInput } from "../controls/text-fields";
import { LabeledRow, Note } from "../properties/section";
import { type ChangeLayer, componentSwapOptions } from "./component-options";

interface InstanceSectionProps {
  readonly instance: DesignNode;
  /** The main component; undefined if it no longer exists. */
  readonly main: DesignNode | undefined;
  /**
   * Whether the instance is inside another one. Its overrides then belong to the outer main component and cannot be
   * changed here.
   */
  readonly isNested: boolean;
  readonly components: readonly ComponentOption[];
  readonly change: ChangeLayer;
  readonly onSwap: (ref: string) => void;
  readonly onPush: () => void;
}

export function InstanceSection({
  instance,
  main,
  isNested,
  components,
  change,
  onSwap,
  onPush,
}: InstanceSectionProps) {
  const current = instance.instanceOf ?? "";
  const countOf = (overrides: DesignNode["overrides"]) => Object.keys(overrides ?? {}).length;
  const hiddenCount = main ? countOf(hiddenOverrides(instance, main)) : 0;
  const count = isNested ? 0 : countOf(instance.overrides) - hiddenCount;
  return (
    <>
      {components.some(({ ref }) => ref !== current) && (
        <LabeledRow label="Component">
          <DropdownField
            label="Swap instance"
            value={current}
            options={componentSwapOptions(components, [], current)}
            onChange={(ref) => ref !== current && onSwap(ref)}
          />
        </LabeledRow>
      )}
      {main &&
        instancePropertyControls(main, instance).map((control) => (
          <LabeledRow key={`${control.kind}:${control.name}`} label={control.name}>
            <PropertyField
              control={control}
              components={components}
              onChange={(value) =>
                change(
                  (layer) => setInstanceProp(main, layer, control.name, value),
                  `prop:${instance.id}:${control.name}`,
                )
              }
            />
          </LabeledRow>
        ))}
      {count > 0 && (
        <>
          <Note>
            {count} {count === 1 ? "layer" : "layers"} changed here
          </Note>
          <div className="flex flex-wrap gap-2 whitespace-nowrap text-sm *:grow *:px-2!">
            {main && (
              <Button title="Make these changes in the main component, for every instance" onClick={onPush}>
                Push to main
              </Button>
            )}
            <Button onClick={() => change(withoutOverrides)}>Reset all changes</Button>
          </div>
        </>
      )}
    </>
  );
}

interface PropertyFieldProps {
  readonly control: PropertyControl;
  readonly components: readonly ComponentOption[];
  readonly onChange: (value: string | boolean) => void;
}

function PropertyField({ control, components, onChange }: PropertyFieldProps) {
  const label = control.name;
  switch (control.kind) {
    case "variant": {
      const options = control.options.map((value) => ({ value, label: value }));
      return <DropdownField label={label} value={control.value} options={options} onChange={onChange} />;
    }
    case "instance": {
      const options = componentSwapOptions(components, control.preferred, control.value);
      return <DropdownField label={label} value={control.value} options={options} onChange={onChange} />;
    }
    case "boolean":
      return <Switch aria-label={label} checked={control.value} onClick={() => onChange(!control.value)} />;
    case "text":
      return (
        <InlineTextInput label={label} value={control.value} placeholder={control.placeholder} onCommit={onChange} />
      );
  }
}
