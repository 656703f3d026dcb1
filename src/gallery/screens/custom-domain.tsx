import { useObservable } from "@/lib/observable/observable";
import { CustomDomainCard } from "@/remote-access/custom-domain/custom-domain-card";
import { Button } from "@/ui";
import { DomainServer } from "../remote-access/domain-server";

const server = new DomainServer();

/** The domain card, which is part of the remote access section. */
export function Screen() {
  // Remount the card when the server's settings change, because it reads them only once.
  const settings = useObservable(server.settings);
  return (
    <main key={JSON.stringify(settings)} className="mx-auto w-full max-w-160 p-4 md:p-6">
      <CustomDomainCard />
    </main>
  );
}

export function setUpServer(): void {
  server.registerRoutes();
}

export function ServerControls() {
  const { isSupported, knowsAddress } = useObservable(server.settings);
  return (
    <>
      <Button aria-pressed={!isSupported} onClick={() => server.settings.change({ isSupported: !isSupported })}>
        Desktop app
      </Button>
      <Button aria-pressed={!knowsAddress} onClick={() => server.settings.change({ knowsAddress: !knowsAddress })}>
        Unknown address
      </Button>
    </>
  );
}
