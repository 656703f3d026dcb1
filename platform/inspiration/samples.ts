import { type Block, drawBlock, type Theme } from "./blocks";
import type { Shape, Wireframe } from "./wireframe";

export type Platform = "ios" | "web";
export type Kind = "screens" | "sections" | "flows";

interface Layout {
  readonly name: string;
  /** Search terms in addition to the name. */
  readonly words: string;
  readonly blocks: readonly Block[];
}

interface App {
  readonly id: string;
  readonly name: string;
  readonly theme: Theme;
}

const SCREENS: readonly Layout[] = [
  layout("Welcome", "onboarding intro start splash sign in log", "image title text button link"),
  layout("Sign in", "log login email password account", "mark title field field button link"),
  layout("Sign in with a code", "log login verify verification one time passcode", "mark title text code button link"),
  layout("Sign in again", "log login reset forgot password recover", "heading text field button link"),
  layout("Sign up", "sign in create account register new profile", "steps title field field field button"),
  layout("Permissions", "onboarding allow notifications location setup", "steps image title text button link"),
  layout("Home", "feed start overview dashboard discover news", "heading image list"),
  layout("Dashboard", "statistics analytics chart money balance health steps activity progress", "heading chart list"),
  layout("Profile", "account user person about", "avatar text list"),
  layout("Settings", "preferences account notifications privacy options", "heading list list"),
  layout("Search results", "find filter browse catalogue list", "field steps tiles"),
  layout("Product", "shop shopping item detail buy recipe listing", "image title text button"),
  layout("Cart", "shop shopping bag basket order checkout", "heading list text button"),
  layout("Delivery address", "shipping checkout order shop map travel", "steps map field button"),
  layout("Payment", "pay card checkout order shop money", "steps heading field field field button"),
  layout("Order placed", "confirmation success receipt checkout shop thank", "mark title text list button"),
  layout("Messages", "chat conversation inbox talk support", "heading chat field"),
  layout("Map", "travel places nearby location ride trip booking", "field map list"),
  layout("Article", "read news story post blog", "image title text text text"),
  layout("Booking", "reserve appointment calendar date time travel hotel table class", "heading tiles button"),
];

const SECTIONS: readonly Layout[] = [
  layout("Hero", "headline landing top call to action intro", "title text button"),
  layout("Pricing", "plans price table compare subscription cost", "heading columns"),
  layout("Features", "benefits grid product overview", "heading text columns"),
  layout("Testimonials", "reviews quotes customers social proof", "heading list"),
  layout("Questions", "faq frequently asked help answers", "heading text text text"),
  layout("Newsletter", "sign up email subscribe form contact", "heading field button"),
  layout("Footer", "links contact bottom navigation legal", "steps text text"),
  layout("Gallery", "pictures portfolio work showcase team", "heading tiles"),
  layout("Numbers", "statistics chart results impact", "heading chart"),
];

/** User flows, as sequences of screens. */
const FLOWS: readonly { readonly name: string; readonly words: string; readonly screens: readonly string[] }[] = [
  flow("Checkout", "buying shop order pay purchase", "Cart", "Delivery address", "Payment", "Order placed"),
  flow("Onboarding", "signing up first run welcome setup", "Welcome", "Sign up", "Permissions", "Home"),
  flow("Signing in", "log login sign in password code", "Sign in", "Sign in with a code", "Home"),
  flow("Finding and buying", "search shop product", "Search results", "Product", "Cart", "Payment", "Order placed"),
  flow("Booking a place", "reserve appointment travel hotel table", "Map", "Booking", "Payment", "Order placed"),
  flow("Editing a profile", "account settings change cancelling", "Home", "Profile", "Settings"),
];

const LIGHT = { background: "#fafaf8", card: "#ffffff", ink: "#22252c", muted: "#d5d7dd" };
const DARK = { background: "#15171c", card: "#24272f", ink: "#f0f1f4", muted: "#474c58" };
const APPS: readonly App[] = [
  { id: "bakery", name: "Bakery", theme: { ...LIGHT, accent: "#c8663a", radius: 12 } },
  { id: "bank", name: "Bank", theme: { ...DARK, accent: "#4f8df5", radius: 8 } },
  { id: "garden", name: "Garden", theme: { ...LIGHT, accent: "#3f8f5f", radius: 20 } },
  { id: "gym", name: "Gym", theme: { ...DARK, accent: "#d7f25c", radius: 16 } },
  { id: "library", name: "Library", theme: { ...LIGHT, background: "#f3ece0", accent: "#7a4b8f", radius: 4 } },
  { id: "music", name: "Music", theme: { ...DARK, background: "#1d1426", accent: "#f0689a", radius: 18 } },
  { id: "post", name: "Post", theme: { ...LIGHT, background: "#eef3fa", accent: "#2f62c9", radius: 10 } },
  { id: "travel", name: "Travel", theme: { ...LIGHT, accent: "#e2a52b", radius: 14 } },
];

interface Sample {
  readonly id: string;
  readonly app: App;
  readonly platform: Platform;
  readonly name: string;
  /** Search terms. Those from the name are included twice, to rank higher. */
  readonly words: readonly string[];
}

export interface Picture extends Sample {
  readonly blocks: readonly Block[];
}

interface Flow extends Sample {
  readonly screens: readonly Picture[];
}

const screens: readonly Picture[] = APPS.flatMap((app) =>
  (["ios", "web"] as const).flatMap((platform) => SCREENS.map((each) => createPicture(each, app, platform, platform))),
);
const sections: readonly Picture[] = APPS.flatMap((app) =>
  SECTIONS.map((each) => createPicture(each, app, "web", "section")),
);
const flows: readonly Flow[] = APPS.flatMap((app) =>
  (["ios", "web"] as const).flatMap((platform) =>
    FLOWS.map(({ name, words, screens: names }) => ({
      ...createSample(name, words, app, platform, `${platform}-flow`),
      screens: names
        .flatMap((step) => SCREENS.find((each) => each.name === step) ?? [])
        .map((step) => createPicture(step, app, platform, platform)),
    })),
  ),
);
const pictures = new Map([...screens, ...sections].map((picture) => [picture.id, picture]));

const SAMPLES = { screens, sections, flows } as const;

/** Returns the samples that share a word with the query, best matches first. */
export function searchSamples<Wanted extends Kind>(
  kind: Wanted,
  query: string,
  platform?: Platform,
): readonly (typeof SAMPLES)[Wanted][number][] {
  const wanted = searchTermsOf(query);
  return (SAMPLES[kind] as readonly (typeof SAMPLES)[Wanted][number][])
    .filter((sample) => platform === undefined || sample.platform === platform)
    .map((sample) => ({ sample, score: sample.words.filter((word) => wanted.includes(word)).length }))
    .filter(({ score }) => score > 0)
    .sort((one, other) => other.score - one.score)
    .map(({ sample }) => sample);
}

export function wireframeOf(id: string): Wireframe | undefined {
  const picture = pictures.get(id);
  if (!picture) return undefined;
  const { app, blocks, platform } = picture;
  const isSection = sections.includes(picture);
  const { width, height } = isSection ? { width: 960, height: 480 } : SIZES[platform];
  const columnWidth = isSection ? 640 : platform === "ios" ? width - 48 : 440;
  const shapes: Shape[] = isSection ? [] : platform === "ios" ? statusBar(app.theme) : navigation(width, app.theme);
  let top = isSection ? 56 : platform === "ios" ? 76 : 96;
  for (const block of blocks) {
    const drawn = drawBlock(block, columnWidth, app.theme);
    shapes.push(...drawn.map((shape) => ({ ...shape, x: shape.x + (width - columnWidth) / 2, y: shape.y + top })));
    top += Math.max(...drawn.map((shape) => shape.y + shape.height)) + 28;
  }
  return { width, height, background: app.theme.background, shapes };
}

const SIZES = { ios: { width: 390, height: 844 }, web: { width: 960, height: 600 } } as const;

function statusBar({ ink }: Theme): Shape[] {
  return [
    { x: 32, y: 22, width: 40, height: 10, color: ink, radius: 5 },
    { x: 330, y: 22, width: 28, height: 10, color: ink, radius: 5 },
  ];
}

function navigation(width: number, { accent, card, muted }: Theme): Shape[] {
  return [
    { x: 0, y: 0, width, height: 56, color: card },
    { x: 32, y: 16, width: 24, height: 24, color: accent, radius: 8 },
    ...[0, 1, 2].map((item) => ({ x: width - 260 + item * 80, y: 24, width: 52, height: 8, color: muted, radius: 4 })),
  ];
}

function createPicture({ name, words, blocks }: Layout, app: App, platform: Platform, prefix: string): Picture {
  return { ...createSample(name, words, app, platform, prefix), blocks };
}

function createSample(name: string, words: string, app: App, platform: Platform, prefix: string): Sample {
  const id = `${prefix}-${app.id}-${name.toLowerCase().replaceAll(" ", "-")}`;
  return { id, app, platform, name, words: [...searchTermsOf(name), ...searchTermsOf(`${name} ${words} ${app.name}`)] };
}

/** Splits text into search terms. Ignores short words such as "in", and converts plurals to singulars. */
function searchTermsOf(text: string): readonly string[] {
  const words = text.toLowerCase().match(/[a-z]{3,}/g) ?? [];
  return [...new Set(words.map((word) => word.replace(/s$/, "")))];
}

function layout(name: string, words: string, blocks: string): Layout {
  return { name, words, blocks: blocks.split(" ") as Block[] };
}

function flow(name: string, words: string, ...names: readonly string[]) {
  return { name, words, screens: names };
}
