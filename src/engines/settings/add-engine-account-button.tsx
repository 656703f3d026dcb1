import { Plus } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { Button } from "@/ui";
import { EngineAccountForm } from "./engine-account-form";

export function AddEngineAccountButton() {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  if (isOpen) {
    return (
      <div className="max-w-120 rounded-lg border p-4">
        <EngineAccountForm onSaved={close} onCancel={close} />
      </div>
    );
  }
  return (
    <Button size="large" icon={<Plus />} onClick={() => setOpen(true)}>
      {translate("engines.account.add")}
    </Button>
  );
}
