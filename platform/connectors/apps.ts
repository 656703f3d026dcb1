/** An app that bots can use. All are stand-ins: an account holds a list of notes and nothing leaves this computer. */
export interface App {
  readonly slug: string;
  readonly name: string;
  readonly description: string;
  readonly categories: readonly string[];
  /** The SVG content of the logo, for a 24 × 24 view box. If it is missing, the app shows an initial. */
  readonly logo?: AppLogo;
  /** Set for an app that works without an account. Each bot has its own list of notes in it. */
  readonly needsNoAccount?: true;
}

interface AppLogo {
  readonly color: string;
  readonly content: string;
}

const ENVELOPE = '<rect x="4" y="6" width="16" height="12" rx="2"/><path d="m4.5 7.5 7.5 5.5 7.5-5.5"/>';
const CALENDAR = '<rect x="4" y="5.5" width="16" height="14" rx="2"/><path d="M4 10h16M8.5 3.5v4M15.5 3.5v4"/>';
const PAGE = '<path d="M6 4h8l4 4v12H6zM14 4v4h4M9 12h6M9 15.5h6"/>';
const FOLDER = '<path d="M4 18V6.5h5.5l2 2.5H20v9z"/>';
const SPEECH = '<path d="M4 5.5h16v10.5h-8l-4.5 3.5v-3.5H4z"/><path d="M8.5 10.75h7"/>';
const BRACKETS = '<path d="m9 7-5 5 5 5M15 7l5 5-5 5"/>';
const NOTE = '<path d="M5 5h14v9l-5 5H5zM14 19v-5h5"/>';

export const APPS: readonly App[] = [
  defineApp("gmail", "Gmail", "Reads and drafts email", ["Email"], { color: "#c5402f", content: ENVELOPE }),
  defineApp("googlecalendar", "Google Calendar", "Plans events and finds free time", ["Calendar"], {
    color: "#2f6bc5",
    content: CALENDAR,
  }),
  defineApp("google_drive", "Google Drive", "Finds and shares files", ["Files"], { color: "#1d8050", content: FOLDER }),
  defineApp("notion", "Notion", "Keeps pages and databases", ["Documents"], { color: "#3b3a38", content: PAGE }),
  defineApp("slack", "Slack", "Reads channels and posts messages", ["Chat"], { color: "#6a3576", content: SPEECH }),
  defineApp("discord", "Discord", "Follows a community's channels", ["Chat"]),
  defineApp("github", "GitHub", "Works with issues and pull requests", ["Code"], {
    color: "#2b3138",
    content: BRACKETS,
  }),
  defineApp("linear", "Linear", "Tracks issues and projects", ["Planning"]),
  defineApp("hubspot", "HubSpot", "Looks up contacts and deals", ["Sales"]),
  defineApp("figma", "Figma", "Reads design files and comments", ["Design"]),
  defineApp("twitter", "X", "Posts and reads mentions", ["Social"]),
  {
    ...defineApp("scratchpad", "Scratchpad", "A list of notes that needs no account", ["Documents"], {
      color: "#94690c",
      content: NOTE,
    }),
    needsNoAccount: true,
  },
];

export function findApp(slug: string): App | undefined {
  return APPS.find((candidate) => candidate.slug === slug);
}

/** Finds an app by name. "Google Drive", "google-drive" and "googledrive" are equivalent. */
export function findAppByName(text: string): App | undefined {
  const wanted = normalized(text);
  return APPS.find(({ slug, name }) => normalized(slug) === wanted || normalized(name) === wanted);
}

export function logoAddress({ logo }: App): string | null {
  if (!logo) return null;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="#fff" stroke-width="1.6" stroke-linejoin="round" stroke-linecap="round"><rect width="24" height="24" rx="5" fill="${logo.color}" stroke="none"/><g transform="translate(12 12) scale(.78) translate(-12 -12)">${logo.content}</g></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

function defineApp(slug: string, name: string, purpose: string, categories: readonly string[], logo?: AppLogo): App {
  return { slug, name, description: `Stand-in · ${purpose}`, categories, ...(logo && { logo }) };
}

function normalized(text: string): string {
  return text.toLowerCase().replace(/[^a-z0-9]+/g, "");
}
