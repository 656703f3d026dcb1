import { SegmentedControl } from "@/ui";
import type { EditorForm } from "./editor-form";

interface EventKindControlProps {
  readonly value: EditorForm["kind"];
  readonly onChange: (kind: EditorForm["kind"]) => void;
}

/** Chooses whether a new calendar event is a routine or a call. */
export function EventKindControl(props: EventKindControlProps) {
  return (
    <div className="flex">
      <SegmentedControl
        label="Event type"
        options={[
          { value: "routine", label: "Routine" },
          { value: "call", label: "Call" },
        ]}
        {...props}
      />
    </div>
  );
}
