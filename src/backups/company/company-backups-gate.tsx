import { useState } from "react";
import { useShellState } from "@/lib/loading/use-shell-state";
import { companyBackupsBridge, organizationBridge } from "./company-backups-bridge";
import { CompanyBackupsCard } from "./company-backups-card";
import { organizationConnectionSchema } from "./company-records";

const readOrganization = async () => organizationBridge()?.state();
const subscribeToOrganization = (listener: (state: unknown) => void) =>
  organizationBridge()?.onState(listener) ?? (() => {});

/** Shows the company's backups while this desktop belongs to an organisation that offers them. */
export function CompanyBackupsGate() {
  const [bridge] = useState(companyBackupsBridge);
  const { state } = useShellState(readOrganization, subscribeToOrganization);
  const connection = organizationConnectionSchema.safeParse(state).data;
  if (!bridge || !connection) return null;
  // The key resets the card's state for another account or computer, which has other backups.
  const { organization, email, deviceId } = connection;
  const key = JSON.stringify([organization.id, email, deviceId ?? ""]);
  return <CompanyBackupsCard key={key} connection={connection} bridge={bridge} />;
}
