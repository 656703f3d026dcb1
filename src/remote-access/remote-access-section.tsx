import { isRemoteClient } from "@/lib/bridge/bridge";
import { useAppStore } from "@/store";
import { CustomDomainCard } from "./custom-domain/custom-domain-card";
import { RemoteAccessPage } from "./page/remote-access-page";
import { ServerPairingSection } from "./server-pairing/server-pairing-section";
import { RemoteClientSection } from "./workspaces/remote-client-section";

/**
 * The "Remote access" section of the settings. A remote client can neither let other devices in nor change the server's
 * domain, so it lacks these cards.
 */
export function RemoteAccessSection() {
  const profileEmail = useAppStore(({ config }) => config?.profile?.email);
  return (
    <>
      <RemoteClientSection />
      {!isRemoteClient() && <CustomDomainCard />}
      <ServerPairingSection />
      {!isRemoteClient() && <RemoteAccessPage profileEmail={profileEmail} />}
    </>
  );
}
