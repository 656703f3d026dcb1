import { Check, Eraser } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { Button } from "@/ui";

interface SaveKeyButtonProps {
  readonly busy: boolean;
  readonly disabled: boolean;
  /** Makes the button remove the saved key, with this text as its tooltip. By default, it saves the typed key. */
  readonly removes?: string | false;
}

/** The submit button of a key's form. It saves the typed key, or removes the saved one. */
export function SaveKeyButton({ busy, disabled, removes }: SaveKeyButtonProps) {
  return (
    <Button
      type="submit"
      size="large"
      icon={removes ? <Eraser /> : <Check />}
      busy={busy}
      disabled={disabled && !busy}
      title={removes || translate("common.save")}
      className={removes ? "text-danger" : undefined}
    >
      {translate(removes ? "keys.clear" : "common.save")}
    </Button>
  );
}
