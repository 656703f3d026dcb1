import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { IconButton } from "@/ui";

/** Reads bots and threads anew. They arrive one by one, so that there is nothing to say at the end. */
export function RefreshButton() {
  const [isBusy, setBusy] = useState(false);
  function refresh() {
    setBusy(true);
    fetchLocalApi("/api/bots/refresh", { method: "POST" })
      .catch(() => {})
      .finally(() => setBusy(false));
  }
  return <IconButton icon={<RefreshCw />} label={translate("sidebar.refresh")} busy={isBusy} onClick={refresh} />;
}
