import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignStartHorizontal,
  AlignStartVertical,
} from "lucide-react";
import type { AlignChoice } from "../../../model/layout/grid";
import { IconToggle } from "../../controls/choice-fields";

const BUTTONS = [
  { choice: "left", label: "Align left", Icon: AlignStartVertical },
  { choice: "center", label: "Align center", Icon: AlignCenterVertical },
  { choice: "right", label: "Align right", Icon: AlignEndVertical },
  { choice: "top", label: "Align top", Icon: AlignStartHorizontal },
  { choice: "middle", label: "Align middle", Icon: AlignCenterHorizontal },
  { choice: "bottom", label: "Align bottom", Icon: AlignEndHorizontal },
] as const;

export function AlignButtons({ onAlign }: { readonly onAlign: (choice: AlignChoice) => void }) {
  return (
    <div className="flex justify-between">
      {BUTTONS.map(({ choice, label, Icon }) => (
        <IconToggle key={choice} label={label} icon={<Icon />} onClick={() => onAlign(choice)} />
      ))}
    </div>
  );
}
