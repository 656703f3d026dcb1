import { translate } from "@/lib/language/translate";

interface CodeLanguage {
  readonly label: string;
  /** The file extension for a saved snippet. */
  readonly extension: string;
}

/** One language per row: `fence tags | label | extension`. */
const LANGUAGES = `
js, javascript        | JavaScript       | js
jsx                   | JavaScript (JSX) | jsx
ts, typescript        | TypeScript       | ts
tsx                   | TypeScript (TSX) | tsx
node                  | Node.js          | js
html, htm             | HTML             | html
css                   | CSS              | css
scss                  | SCSS             | scss
sass                  | Sass             | sass
less                  | Less             | less
json, jsonc           | JSON             | json
json5                 | JSON5            | json5
xml                   | XML              | xml
svg                   | SVG              | svg
md, markdown          | Markdown         | md
mdx                   | MDX              | mdx
yaml, yml             | YAML             | yaml
toml                  | TOML             | toml
sh, bash              | Bash             | sh
zsh                   | Bash             | zsh
shell                 | Shell            | sh
ps1, powershell       | PowerShell       | ps1
fish                  | Fish             | fish
c                     | C                | c
cpp, c++, cc, cxx     | C++              | cpp
cs, csharp, c#        | C#               | cs
rs, rust              | Rust             | rs
go, golang            | Go               | go
py, python            | Python           | py
rb, ruby              | Ruby             | rb
php                   | PHP              | php
java                  | Java             | java
kt, kotlin            | Kotlin           | kt
swift                 | Swift            | swift
dart                  | Dart             | dart
r                     | R                | r
lua                   | Lua              | lua
sql                   | SQL              | sql
graphql, gql          | GraphQL          | graphql
proto, protobuf       | Protobuf         | proto
docker, dockerfile    | Dockerfile       | dockerfile
makefile, make        | Makefile         | makefile
diff                  | Diff             | diff
wasm                  | WebAssembly      | wasm`;

const CODE_LANGUAGES: ReadonlyMap<string, CodeLanguage> = new Map(
  LANGUAGES.trim()
    .split("\n")
    .flatMap((row) => {
      const [names = "", label = "", extension = ""] = row.split("|").map((cell) => cell.trim());
      return names.split(", ").map((name) => [name, { label, extension }] as const);
    }),
);

export function languageLabel(language: string): string {
  const name = language.trim();
  if (name === "") return translate("chat.code");
  const known = CODE_LANGUAGES.get(name.toLowerCase());
  return known?.label ?? `${name.slice(0, 1).toUpperCase()}${name.slice(1).toLowerCase()}`;
}

export function snippetExtension(language: string): string {
  const name = language.trim().toLowerCase();
  return CODE_LANGUAGES.get(name)?.extension ?? (/^[a-z\d_-]{1,8}$/.test(name) ? name : "txt");
}

export function snippetFileName(language: string): string {
  const extension = snippetExtension(language);
  return extension === "dockerfile" || extension === "makefile" ? extension : `snippet.${extension}`;
}
