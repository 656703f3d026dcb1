import type { MessageTable } from "../en";

export const onboarding = {
  "onboarding.welcome": "{app} へようこそ",
  "onboarding.intro": "専用のコンピューターで実際の仕事をこなすボットたちです。ボットにどう呼んでほしいですか？",
  "onboarding.name": "あなたの名前",
  "onboarding.continue": "続ける",
  "onboarding.maybeLater": "後で",
  "onboarding.skip": "今はスキップ",
  "onboarding.skipTour": "ツアーをスキップ",
  "onboarding.back": "戻る",
  "onboarding.progress": "ステップ {current} / {total}",
  "onboarding.dialog": "ようこそツアー",
  "onboarding.profile.error": "入力内容を保存できませんでした。もう一度試すか、［後で］を選んでください。",
  "onboarding.engines.error": "AI の接続を確認できませんでした。もう一度お試しください。",
  "onboarding.engines.title": "お使いのエンジン",
  "onboarding.engines.intro":
    "ボットは、このコンピューターにインストールされた AI ツールで動きます。見つかったものは次のとおりです。",
  "onboarding.engines.ready": "準備完了",
  "onboarding.engines.needsSetup": "設定が必要",
  "onboarding.engines.readyCount": "準備完了 {count} 件",
  "onboarding.engines.setupCount": "要設定 {count} 件",
  "onboarding.engines.allReady": "すべて準備できました。ボットはすぐに始められます。",
  "onboarding.tour.error": "進み具合を保存できませんでした。もう一度試すか、ツアーをスキップしてください。",
  "onboarding.tour.progress": "ステップ {current} / {total}",
  "onboarding.tour.skip": "ツアーをスキップ",
  "onboarding.tour.finish": "完了",
  "onboarding.tour.next": "次へ",
  "onboarding.tour.composer":
    "ここでボットと話します。何でも入力して、Enter を押してください。どのチャットの相手も、専用のコンピューターで動く本物のエージェントです。",
  "onboarding.tour.composerTouch":
    "ここでボットと話します。何でも入力して、矢印をタップしてください。どのチャットの相手も、専用のコンピューターで動く本物のエージェントです。",
  "onboarding.tour.model":
    "ボットにはそれぞれ自分の頭脳があります。このチップに表示されているのがモデルです。会話の途中でも、クリックして切り替えられます。",
  "onboarding.tour.computer":
    "ボットには手もあります。このボタンでコンピューターのパネルを開くと、ボットの作業を見られます。開いてみましょう。",
  "onboarding.tour.computer-browser":
    "ボットのワークスペースです。ここで、ボットのデスクトップと専用のブラウザーを切り替えます。ボットはブラウザーでウェブを読み、あなたに代わってフォームに入力します。",
  "onboarding.tour.tools":
    "ツールメニューです。この中に［接続済みアプリ］と［オートメーション］があります。開いてみましょう。",
  "onboarding.tour.apps":
    "接続済みアプリです。Gmail、Slack、GitHub、Notion をはじめ、数百のアプリがあります。見てみましょう。",
  "onboarding.tour.apps-panel":
    "マーケットプレイスです。アプリに一度サインインすれば、ボットがツールとして使えます。ここを閉じて、次に進みましょう。",
  "onboarding.tour.automations":
    "オートメーションです。予定の時刻や Webhook の呼び出しで、ボットが動きます。開いてみましょう。",
  "onboarding.tour.automations-page":
    "カレンダーです。ボットを時刻の上に置くと自動で動き、結果がそのチャットに届きます。［次へ］でチャットに戻ります。",
  "onboarding.tour.done":
    "ツアーは以上です。チャットに戻りました。スマートフォンやターミナルなど、そのほかはすべて［設定］にあります。このツアーは［設定］→［一般］からいつでも見直せます。",
  "onboarding.perms.title": "権限",
  "onboarding.perms.intro": "任意です。その機能を使うときにだけ利用します。",
  "onboarding.perms.mic": "マイクと音声認識",
  "onboarding.perms.micDetail": "入力欄での音声入力に使います。",
  "onboarding.perms.openSettings": "設定を開く",
  "onboarding.perms.enable": "有効にする",
  "onboarding.reel.next": "次へ",
  "onboarding.reel.title": "ボットにできること",
  "onboarding.reel.scenes": "シーン",
  "onboarding.card.custom": "または自分で回答を入力…",
  "onboarding.spot.gotIt": "わかりました",
  "onboarding.spot.composer": "ここでボットと話します。⌘K で、どのボット、グループ、メッセージも見つけられます。",
  "onboarding.spot.model":
    "このボットは、ここに表示されたエンジンで動いています。モデルは会話の途中でも、いつでも変更できます。",
  "onboarding.spot.approval":
    "シェルコマンドとファイルの編集は、このようなカードで届きます。許可するか、拒否してください。危険な操作があなたの知らないうちに実行されることはありません。",
  "onboarding.spot.connector":
    "ボットがまだ接続していないアプリを必要とすると、ここで確認を求めます。ブラウザーで一度サインインすれば、そのボットが使えます。",
  "onboarding.phone.title": "お使いのスマートフォン",
  "onboarding.phone.intro":
    "Orvane Mobile を使うと、エージェント、スレッド、承認をスマートフォンやタブレットで確認できます。今入手するか、後でサイドバーの一番下にあるメニューから入手してください。",
  "onboarding.phone.android": "Android · Google Play",
  "onboarding.phone.ios": "iPhone と iPad · TestFlight ベータ版",
  "onboarding.phone.continue": "続ける",
  "onboarding.phone.skip": "今はスキップ",
  "onboarding.reel.agents.title": "どのチャットの相手も本物のエージェント",
  "onboarding.reel.agents.body":
    "サイドバーのボットは、それぞれ自分のモデル、メモリー、個性を持ち、専用のコンピューターで動きます。連絡先の相手と同じように話しかけてください。",
  "onboarding.reel.hands.title": "ボットには手があります",
  "onboarding.reel.hands.body":
    "どのボットも、コンピューター、接続済みアプリ、声を持てます。コンピューターのパネルを開いて、作業を見守ったり、操作を代わったりできます。",
  "onboarding.reel.apps.title": "接続済みアプリ",
  "onboarding.reel.apps.body":
    "Gmail、Slack、GitHub、Notion をはじめ、数百のアプリがあります。一度サインインすれば、ボットがツールとして使えます。まだ接続していないアプリが必要なときは、ボットがチャットで確認を求めます。",
  "onboarding.reel.channels.title": "ボットを集めて話す",
  "onboarding.reel.channels.body":
    "チャンネルには、複数のボットとあなたが参加します。返信する相手は @ で呼び出して選びます。仕事、個人、プロジェクトごとに分けておけます。",
  "onboarding.reel.automations.title": "一度決めたら、後はお任せ",
  "onboarding.reel.automations.body":
    "ボットをカレンダーに置くと、自動で動きます。外部のアプリに Webhook のアドレスを渡すと、呼び出されたときにボットが動き始めます。",
  "onboarding.reel.terminal.title": "ターミナルからも使える",
  "onboarding.reel.terminal.body":
    "ウェブアプリにも同じボット、スレッド、ルーティンがあります。どのデバイスでも続きから始められます。",
  "onboarding.bot.title": "チームメイトを紹介します",
  "onboarding.you.title": "あなたについて",
  "onboarding.learned.title": "わかったこと",
  "onboarding.bot.intro":
    "名前と色、それにいつも心がけてほしいことを一つ決めてください。どれも後からボットの設定で変更できます。",
  "onboarding.bot.name": "ボットの名前",
  "onboarding.bot.color": "色",
  "onboarding.bot.colorAria": "色：{color}",
  "onboarding.bot.soul": "いつも守ってほしい指示",
  "onboarding.bot.soulPlaceholder": "回答は短くし、根拠も示してください。",
  "onboarding.bot.finish": "完了",
  "onboarding.bot.saving": "保存しています…",
  "onboarding.bot.error": "ボットを保存できませんでした。このまま完了し、後でボットの設定から編集できます。",
  "onboarding.bot.finishAnyway": "このまま完了",
  "onboarding.you.intro":
    "最初の仕事からお役に立てるように、{name} があなたのことを少し知りたいそうです。答えたいものだけ答えてください。",
  "onboarding.you.nameLabel": "{name} にどう呼んでほしいですか？",
  "onboarding.you.namePlaceholder": "あなたの名前",
  "onboarding.you.roleLabel": "どんなお仕事をしていますか？",
  "onboarding.you.rolePlaceholder": "例：小さなパン屋を営んでいます",
  "onboarding.you.focusLabel": "まず何を手伝ってほしいですか？",
  "onboarding.you.focusAria": "最初に手伝ってほしいこと",
  "onboarding.you.ownPlaceholder": "ほかのこと…",
  "onboarding.you.ownAria": "ほかに手伝ってほしいこと",
  "onboarding.you.addOwn": "追加",
  "onboarding.you.updatesLabel": "報告はどのような形がよいですか？",
  "onboarding.you.updatesAria": "報告の好み",
  "onboarding.you.updatesShort": "短く要点だけ",
  "onboarding.you.updatesDetailed": "詳しくすべて",
  "onboarding.learned.yourTeammate": "あなたの仲間",
  "onboarding.learned.heard":
    "あなたについて、次のことがわかりました。間違っているものは消してください。残りは覚えておきます。",
  "onboarding.learned.nothing":
    "大丈夫です。一緒に仕事をしながら覚えていきます。あなたのことは、いつでも「覚えておいて…」と言って教えてください",
  "onboarding.learned.listAria": "わかったこと",
  "onboarding.learned.forgetAria": "忘れる：{line}",
  "onboarding.learned.forget": "これを忘れる",
  "onboarding.learned.saved": "{name} の指示に保存しました。プロフィールからいつでも変更できます。",
  "onboarding.learned.failed":
    "保存できませんでした。もう一度試すか、このまま完了してチャットで {name} に伝えてください。",
  "onboarding.learned.saving": "保存しています…",
  "onboarding.learned.looksRight": "合っています。始めましょう",
  "onboarding.learned.letsGo": "始めましょう",
  "onboarding.learned.finishAnyway": "このまま完了",
  "onboarding.focus.email": "メールと受信トレイ",
  "onboarding.focus.research": "リサーチ",
  "onboarding.focus.calendar": "カレンダーと会議",
  "onboarding.focus.writing": "文章作成",
  "onboarding.focus.coding": "コーディング",
  "onboarding.focus.data": "表計算とデータ",
  "onboarding.focus.social": "ソーシャルメディア",
  "onboarding.focus.errands": "用事と買い物",
  "onboarding.learned.name": "{name} さんとお呼びします。",
  "onboarding.learned.role": "お仕事: {role}。",
  "onboarding.learned.focus": "まず手伝うこと: {areas}。",
  "onboarding.learned.short": "報告は短く要点だけがお好みです。",
  "onboarding.learned.detailed": "報告は詳しいほうがお好みです。",
  "onboarding.learned.starter": "まずは{area}から始めましょう。お願いしたいこと：",
} satisfies MessageTable;
