import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { Chip, ElapsedTimer, Spinner } from "@/ui";

/** Shown while the thread's computer is being set up. */
export function ProvisioningNote({ isPhone }: { readonly isPhone: boolean }) {
  const [since] = useState(Date.now);
  if (!isPhone) {
    return (
      <div role="status">
        <Chip outlined icon={<Spinner className="size-3.5" />}>
          {translate("chat.provisioning")}
        </Chip>
      </div>
    );
  }
  return (
    <div role="status" className="max-w-[92%] rounded-xl bg-card px-3.5 py-2.25 inset-ring inset-ring-hairline">
      <p className="flex items-center gap-2 text-lg">
        <Spinner className="size-4" />
        {translate("chat.provisioning")}
        <ElapsedTimer since={since} className="text-ink-secondary" />
      </p>
      <p className="text-ink-secondary">{translate("chat.provisioningHint")}</p>
    </div>
  );
}
