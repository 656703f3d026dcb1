import { Check } from "lucide-react";
import type { CSSProperties } from "react";
import { ConnectorLogo } from "@/connectors";
import type { ConnectorCatalogCard } from "@/lib/connectors/connector-state";
import { useLoaded } from "@/lib/loading/use-loading";
import { loadConnectorCatalog } from "../connector-catalog";
import { GlowingMascot, SceneFrame } from "../scene-elements";
import { type ReelSceneProps, useTimeline } from "../timeline";

const TIMELINE = {
  length: 5200,
  beats: [
    { at: 0, name: "start", cue: "curious" },
    { at: 2600, name: "connected", cue: "proud" },
  ],
} as const;

interface RingApp {
  readonly slug: string;
  readonly label: string;
  /** The domain whose icon is shown if the catalogue has no logo. */
  readonly domain: string;
}

interface Ring {
  /** The radius of the orbit, in pixels. */
  readonly radius: number;
  /** The duration of one revolution, in seconds. */
  readonly duration: number;
  readonly reverse: boolean;
  readonly apps: readonly RingApp[];
}

const REEL_APP_RINGS: readonly Ring[] = [
  {
    radius: 92,
    duration: 22,
    reverse: true,
    apps: [
      { slug: "gmail", label: "Gmail", domain: "gmail.com" },
      { slug: "slack", label: "Slack", domain: "slack.com" },
      { slug: "github", label: "GitHub", domain: "github.com" },
    ],
  },
  {
    radius: 140,
    duration: 34,
    reverse: false,
    apps: [
      { slug: "notion", label: "Notion", domain: "notion.so" },
      { slug: "linkedin", label: "LinkedIn", domain: "linkedin.com" },
      { slug: "discord", label: "Discord", domain: "discord.com" },
      { slug: "googlecalendar", label: "Calendar", domain: "calendar.google.com" },
    ],
  },
  {
    radius: 186,
    duration: 46,
    reverse: true,
    apps: [
      { slug: "apify", label: "Apify", domain: "apify.com" },
      { slug: "apollo", label: "Apollo", domain: "apollo.io" },
      { slug: "linear", label: "Linear", domain: "linear.app" },
      { slug: "hubspot", label: "HubSpot", domain: "hubspot.com" },
      { slug: "figma", label: "Figma", domain: "figma.com" },
      { slug: "stripe", label: "Stripe", domain: "stripe.com" },
    ],
  },
];

/** Apps that bots can use circle around a mascot, and one of them gets connected. */
export function AppsScene(props: ReelSceneProps) {
  const { still, hasReached } = useTimeline(TIMELINE, props);
  const { value: catalog } = useLoaded(loadConnectorCatalog);
  const isConnected = hasReached("connected");

  return (
    <SceneFrame label={props.label} still={still} minWidth={560} vignette={false}>
      {REEL_APP_RINGS.map(({ apps, ...ring }, index) => (
        <AppOrbit
          key={ring.radius}
          {...ring}
          index={index}
          items={apps.map(({ slug, label, domain }) => {
            const card = catalog?.get(slug);
            return {
              card: { label, logo: card?.logo ?? null, domain: card?.domain ?? domain },
              connected: isConnected && slug === "gmail",
            };
          })}
        />
      ))}
      <div className="absolute top-1/2 left-1/2 -translate-1/2">
        <GlowingMascot active state={isConnected ? "proud" : "curious"} size={76} still={still} />
      </div>
      <div className="absolute inset-x-0 top-0 h-14 bg-linear-to-b from-app to-transparent" />
      <div className="absolute inset-x-0 bottom-0 h-14 bg-linear-to-t from-app to-transparent" />
    </SceneFrame>
  );
}

interface OrbitAppProps {
  readonly card: Pick<ConnectorCatalogCard, "label" | "logo" | "domain">;
  readonly connected: boolean;
}

interface AppOrbitProps extends Omit<Ring, "apps"> {
  /** The position of the ring, counted from the centre. Outer rings appear later. */
  readonly index: number;
  readonly items: readonly OrbitAppProps[];
}

function AppOrbit({ radius, duration, reverse, index, items }: AppOrbitProps) {
  return (
    <>
      <div className="absolute top-1/2 left-1/2 -translate-1/2">
        <div
          className="reel-spot-in rounded-full border"
          style={{ width: 2 * radius, height: 2 * radius, animationDelay: `${160 * index}ms` }}
        />
      </div>
      {items.map((item, position) => (
        <div key={item.card.label} className="absolute top-1/2 left-1/2 -translate-1/2">
          <div
            className="reel-orbit"
            style={
              {
                "--angle": `${(360 * position) / items.length}deg`,
                "--radius": `${radius}px`,
                animationDuration: `${duration}s`,
                animationDirection: reverse ? "reverse" : "normal",
              } as CSSProperties
            }
          >
            <div className="reel-spot-in" style={{ animationDelay: `${420 + 160 * index + 120 * position}ms` }}>
              <OrbitApp {...item} />
            </div>
          </div>
        </div>
      ))}
    </>
  );
}

function OrbitApp({ card, connected }: OrbitAppProps) {
  return (
    <div className="relative grid w-14 justify-items-center">
      <span className="relative rounded-md bg-app">
        <ConnectorLogo key={`${card.logo} ${card.domain}`} card={card} size={36} />
        {connected && (
          <span className="reel-spot-in absolute -top-1.5 -right-1.5 grid size-4.5 place-items-center rounded-full bg-success text-success-ink">
            <Check className="size-3" strokeWidth={3} />
          </span>
        )}
      </span>
      <span className="max-w-14 truncate font-semibold text-2xs/3">{card.label}</span>
    </div>
  );
}
