import { RefreshCw } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { Button } from "@/ui";

interface CheckAccountButtonProps {
  readonly busy: boolean;
  readonly disabled: boolean;
  readonly onClick: () => void;
}

export function CheckAccountButton({ busy, disabled, onClick }: CheckAccountButtonProps) {
  return (
    <Button
      variant="plain"
      icon={<RefreshCw className="size-3.5" />}
      busy={busy}
      disabled={disabled && !busy}
      className="-mr-2.5 ml-auto"
      onClick={onClick}
    >
      {translate("engines.account.check")}
    </Button>
  );
}
