import { SCREENS } from "./screen-list";

export function ScreenIndex() {
  return (
    <nav aria-label="Screens" className="mb-10 grid gap-3">
      <h2 className="font-mono text-ink-secondary text-sm">Screens</h2>
      <ul className="flex flex-wrap gap-2">
        {SCREENS.map(({ name, title }) => (
          <li key={name}>
            <a
              href={`/gallery?screen=${name}`}
              className="flex h-button items-center rounded-md bg-raised px-3 transition-colors hover:bg-raised-hover"
            >
              {title}
            </a>
          </li>
        ))}
      </ul>
    </nav>
  );
}
