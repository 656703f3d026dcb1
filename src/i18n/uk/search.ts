import type { MessageTable } from "../en";

export const search = {
  "search.messages": "Повідомлення",
  "search.groups": "Групи",
  "search.none": "Немає повідомлень за запитом «{query}».",
  "search.noneLoaded":
    "Серед завантажених розмов немає повідомлень за запитом «{query}». Відкрийте старішу розмову, щоб шукати і в ній.",
  "search.partial": "Пошук охопив лише завантажені розмови. Відкрийте старішу розмову, щоб шукати і в ній.",
  "search.failed": "не вдалося виконати пошук: {reason}",
  "search.otherVersion": "інша версія",
  "search.palette": "Палітра команд",
  "search.placeholder": "Пошук ботів, груп, повідомлень…",
  "search.empty": "Розмов поки немає",
  "search.nothing": "За запитом «{query}» немає ботів, груп чи завантажених повідомлень",
} satisfies MessageTable;
