import type { MessageTable } from "../en";

export const engineSetup = {
  "engineSetup.copyCommand": "Копіювати команду",
  "engineSetup.copied": "Скопійовано",
  "engineSetup.copy": "Копіювати",
  "engineSetup.opened": "Відкрито",
  "engineSetup.terminal": "Термінал",
  "engineSetup.openedHint": "Термінал відкрито. Вставте команду й натисніть Enter.",
  "engineSetup.terminalOpened": "Термінал відкрито",
  "engineSetup.pasteHint": "Вставте команду й натисніть Enter.",
  "engineSetup.copyOnOpenHint": "Команда копіюється під час відкриття термінала.",
  "engineSetup.commandCopied": "Команду скопійовано",
  "engineSetup.openUpdate": "Відкрити оновлення в терміналі",
  "engineSetup.installing": "Завантаження та перевірка…",
  "engineSetup.downloadNote": "Завантаження {mb} МБ від Google. Orvane Zoravar перевірить його перед використанням.",
  "engineSetup.startingGoogle": "Початок входу через Google…",
  "engineSetup.openGoogleAgain": "Відкрити вхід через Google ще раз",
  "engineSetup.signInGoogle": "Увійти через Google",
  "engineSetup.antigravitySlow":
    "Запуск Antigravity може тривати до 90 секунд. Коли все буде готово, відкриється браузер.",
  "engineSetup.finishedSignIn": "Вхід завершено",
  "engineSetup.otherComputer": "Входите з іншого комп’ютера?",
  "engineSetup.otherComputerHint":
    "Коли Google переспрямує вас на сторінку, яка не може завантажитися, вставте сюди повну URL-адресу тієї сторінки.",
  "engineSetup.sending": "Надсилання…",
  "engineSetup.sendRedirect": "Надіслати адресу на сервер",
  "engineSetup.googleNoLink": "Вхід через Google не повернув посилання.",
  "engineSetup.signInTitle": "Увійдіть у {name}",
  "engineSetup.installTitle": "Встановіть {name}",
  "engineSetup.managedSignIn":
    "Кожен рушій Antigravity має власний обліковий запис Google. Безпечний вхід завершується у вашому браузері.",
  "engineSetup.terminalSignIn":
    "Завершіть вхід до облікового запису в терміналі. Потім відкрийте це меню знову, і ми перевіримо ще раз.",
  "engineSetup.injectDesc": "Встановіть агент один раз і запускайте його з локальними моделями — без входу в хмару.",
  "engineSetup.managedDesc":
    "Orvane Zoravar встановлює власне перевірене середовище Antigravity. Воно окреме від застосунку Antigravity та agy CLI; встановіть його тут, увійдіть через Google, і цей список моделей оновиться з вашого облікового запису.",
  "engineSetup.installDesc":
    "Встановіть застосунок командного рядка один раз. Моделі з’являться тут, щойно він буде готовий.",
  "engineSetup.installDescSignIn":
    "Встановіть застосунок командного рядка один раз. Моделі з’являться тут, щойно він буде готовий; потім може знадобитися вхід.",
  "engineSetup.notReady": "Рушій {name} ще не готовий",
  "engineSetup.noReason": "Цей рушій тут недоступний.",
  "engineSetup.openSignIn": "Відкрити вхід у терміналі",
  "engineSetup.openInstall": "Відкрити встановлення в терміналі",
  "engineSetup.noInstaller":
    "Для цієї платформи немає встановлення одним рядком. Скористайтеся посібником із налаштування нижче.",
  "engineSetup.serverInstall": "Встановити {name} на цьому сервері",
  "engineSetup.serverUpdate": "Оновити {name} на цьому сервері",
  "engineSetup.serverInstalling": "Встановлення на сервері. Це може тривати хвилину.",
  "engineSetup.serverInstalled": "Встановлено. Перевірка рушія.",
  "engineSetup.serverInstallDesc":
    "Orvane Zoravar встановлює застосунок командного рядка на комп’ютері, де працює, від власного імені та у власну папку. Термінал не потрібен; потім може знадобитися вхід.",
  "engineSetup.serverUpdateDesc":
    "Orvane Zoravar оновлює застосунок командного рядка на комп’ютері, де працює. Термінал не потрібен.",
  "engineSetup.preferTerminal": "Зручніше в терміналі?",
  "engineSetup.needsNode": "Спочатку встановіть Node.js. Команда використовує {npm}, який іде разом із ним.",
  "engineSetup.viewGuide": "Переглянути посібник із налаштування",
  "engineSetup.device.description":
    "Підключіть свій обліковий запис ChatGPT до Codex на цьому сервері. Завершіть вхід у власному браузері; термінал і передавання пароля не потрібні.",
  "engineSetup.device.start": "Підключити ChatGPT",
  "engineSetup.device.starting": "Отримання коду для входу…",
  "engineSetup.device.enterCode": "Введіть цей одноразовий код на сторінці входу OpenAI:",
  "engineSetup.device.copyCode": "Копіювати код для входу",
  "engineSetup.device.openChatGPT": "Відкрити вхід у ChatGPT",
  "engineSetup.device.waiting": "Чекаємо, поки ви завершите вхід…",
  "engineSetup.device.expires": "Код діє до {time}",
  "engineSetup.device.security":
    "Вводьте лише той код, який ви самі отримали тут. Він виконує вхід Codex на сервері та використовує ліміти вашого облікового запису. Ваш пароль залишається в OpenAI; облікові дані залишаються на цьому сервері.",
  "engineSetup.device.enableHint":
    "Можливо, вхід за кодом пристрою потрібно ввімкнути в налаштуваннях безпеки ChatGPT або попросити про це адміністратора робочого простору.",
  "engineSetup.device.connected": "ChatGPT підключено. Ваші моделі оновлюються.",
  "engineSetup.device.connectedAccount": "ChatGPT підключено на цьому сервері",
  "engineSetup.device.signOut": "Вийти з ChatGPT",
  "engineSetup.device.signingOut": "Вихід…",
  "engineSetup.device.signOutTitle": "Вийти з ChatGPT на цьому сервері?",
  "engineSetup.device.signOutHint":
    "Вхід у ChatGPT, який Codex зберігає на цьому сервері, буде видалено. Для нових завдань ChatGPT потрібен підключений обліковий запис. Перш ніж змінювати обліковий запис, зупиніть запущені завдання Codex; вихід не скасовує вже розпочатої роботи.",
  "engineSetup.device.signOutAssigned":
    "Ботів, які користуються цим підключенням Codex: {count}. Вихід не скасовує запущених завдань.",
  "engineSetup.device.cancel": "Скасувати вхід",
  "engineSetup.device.cancelling": "Скасування…",
  "engineSetup.device.cancelled": "Вхід скасовано. Коли будете готові, отримайте новий код.",
  "engineSetup.device.expired": "Термін дії цього коду минув. Отримайте новий код, щоб спробувати ще раз.",
  "engineSetup.device.failed":
    "Не вдалося завершити вхід. Спробуйте ще раз або перевірте встановлення Codex на сервері.",
  "engineSetup.device.invalidChallenge":
    "Codex не повернув дійсного посилання для входу в OpenAI та коду. Скасуйте й спробуйте ще раз.",
  "engineSetup.device.flowEnded":
    "Ця сесія входу більше недоступна. Переконайтеся, що цей браузер досі сполучено з правами власника, а потім отримайте новий код.",
  "engineSetup.claude.description":
    "Увійдіть у Claude Code на цьому сервері зі своєю власною підпискою Claude. Відкрийте в браузері сторінку входу Anthropic, увійдіть, а потім вставте сюди показаний там код. Без термінала й передавання пароля.",
  "engineSetup.claude.start": "Увійти в Claude",
  "engineSetup.claude.starting": "Підготовка входу…",
  "engineSetup.claude.open": "Відкрити сторінку входу Claude",
  "engineSetup.claude.codeLabel": "Вставте код із тієї сторінки",
  "engineSetup.claude.finish": "Завершити вхід",
  "engineSetup.claude.finishing": "Перевірка в Claude Code…",
  "engineSetup.claude.security":
    "Вставляйте лише код зі входу, який ви почали тут. Його буде один раз передано Claude Code на цьому сервері й ніколи не збережено; ваш пароль залишається в Anthropic. Боти на цьому сервері мають спільні з вами ліміти підписки.",
  "engineSetup.claude.connected": "Claude підключено. Ваші моделі оновлюються.",
  "engineSetup.claude.connectedAccount": "Claude підключено на цьому сервері",
  "engineSetup.claude.invalidChallenge":
    "Claude Code не повернув дійсного посилання для входу в Anthropic. Скасуйте й спробуйте ще раз.",
} satisfies MessageTable;
