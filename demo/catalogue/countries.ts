/** Where channels come from. All names are made up. */
export interface Country {
  /**
   * Goes into guide ids and section names: station 20 in a German section has the guide id
   * `de20.demo.de`, and the section for sport is called `DE | Sport`, with the code in capitals.
   */
  readonly code: string;
  /**
   * Kept apart from the code because the two often differ: `gr` goes with `el`, `jp` with `ja`,
   * `cn` with `zh` and `uk` with `en`.
   */
  readonly language: string;
  /**
   * Also the name of the country's first channel category; the later ones are named after the code
   * and the first word of their section.
   */
  readonly name: string;
  /** What providers write before a channel's name. */
  readonly prefix: string;
  /**
   * stationName joins a house to a word of the section, moving the word on by one more after a
   * full run of houses. With 8 houses and 5 words, position 0 gives `Kranichfunk Eins`, position 8
   * `Kranichfunk Musik`, and position 40 starts over as `Kranichfunk Eins 2`. Pairs stay distinct
   * only while the number of houses plus one shares no factor with the number of words: 9 fits 5
   * and 2, but a section of three words would repeat names without a number.
   */
  readonly houses: readonly string[];
  /** What a house calls its channels, by section: general, sport, film. */
  readonly channels: readonly (readonly string[])[];
  /**
   * programmesOf picks by programme number plus station. There are 8 titles here and 8 slots in
   * its round of 450 minutes, so a channel shows the same title in the same slot of a round; a
   * list of another length would make the titles wander. An empty list would leave programmes
   * without a title.
   */
  readonly programmes: readonly string[];
  /**
   * Serves as the description of every programme on the country's channels, so it must suit any
   * title.
   */
  readonly about: string;
}

/**
 * Cuts at the bare bar and trims nothing, so a space beside a bar would end up in a name, and a
 * name can't contain a bar itself. Prefixes such as `|FR| ` are therefore written as plain
 * strings.
 */
const words = (text: string) => text.split('|');

/**
 * The order counts. Sections are numbered through from category id 2, three to a country, so `uk`
 * has 5 to 7; a country put in between shifts the ids of the categories after it. The second entry
 * also serves as the country of the test channels, and radio stations go round the list, so
 * station 13 is the second German one. New countries disturb the least at the end.
 */
export const COUNTRIES: readonly Country[] = [
  {
    code: 'de',
    language: 'de',
    name: 'Deutschland',
    prefix: 'DE: ',
    houses: words('Kranichfunk|Lindwurm|Tannenzeit|Elbfunke|Morgenblau|Mondkutter|Wiesenklang|Zugvogel'),
    channels: [words('Eins|Nachrichten|Doku|Kinder|Musik'), words('Sport|Arena'), words('Kino|Serie')],
    programmes: words(
      'Morgenrunde|Nachrichten kurz|Küche am Deich|Die Werkstatt|Abendgespräch|Wetter und Wege|Kinderzeit|Spätvorstellung',
    ),
    about: 'Eine neue Folge mit Gästen, Bildern und Geschichten.',
  },
  {
    code: 'uk',
    language: 'en',
    name: 'United Kingdom',
    prefix: 'UK | ',
    houses: words('Thistledown|Larkspur|Wrenfield|Copperkettle|Saltmarsh|Foxlantern|Hollowbrook|Quillhaven'),
    channels: [words('One|News|Discovery Road|Kids|Music'), words('Sport|Arena'), words('Cinema|Drama')],
    programmes: words(
      'Breakfast Lane|The Short News|Kitchen by the Quay|Mended|Evening Talk|Weather and Ways|Story Hour|Late Show',
    ),
    about: 'A new episode with guests, pictures and stories.',
  },
  {
    code: 'fr',
    language: 'fr',
    name: 'France',
    prefix: '|FR| ',
    houses: words(
      'Mirabelline|Chardonneret|Brumelune|Grenadelle|Cascabelle|Soleillet|Papillonne|Vent du Large',
    ),
    channels: [words('Un|Infos|Découverte|Jeunesse|Musique'), words('Sport|Stade'), words('Ciné|Séries')],
    programmes: words(
      "Le Petit Matin|L'Essentiel|La Cuisine du quai|L'Atelier|Conversation du soir|Météo et chemins|L'Heure des contes|Dernière séance",
    ),
    about: 'Un nouvel épisode avec des invités, des images et des histoires.',
  },
  {
    code: 'es',
    language: 'es',
    name: 'España',
    prefix: 'ES - ',
    houses: words('Golondrinal|Azafranera|Cigarral|Luciernal|Albaricoque|Veletera|Caracolada|Madreselva'),
    channels: [
      words('Uno|Noticias|Cultura|Infantil|Música'),
      words('Deportes|Estadio'),
      words('Cine|Series'),
    ],
    programmes: words(
      'Buenos días, muelle|Noticias breves|La cocina del puerto|El taller|Charla de noche|El tiempo y los caminos|La hora del cuento|Última sesión',
    ),
    about: 'Un nuevo episodio con invitados, imágenes e historias.',
  },
  {
    code: 'it',
    language: 'it',
    name: 'Italia',
    prefix: 'IT: ',
    houses: words('Lucciolina|Girasolo|Zefirella|Mandorleto|Civettina|Lanternina|Corallaia|Ventolera'),
    channels: [words('Uno|Notizie|Natura|Bambini|Musica'), words('Sport|Stadio'), words('Cinema|Serie')],
    programmes: words(
      'Mattina presto|Notizie in breve|La cucina del molo|La bottega|Parole di sera|Tempo e sentieri|Fiabe|Ultimo spettacolo',
    ),
    about: 'Una nuova puntata con ospiti, immagini e storie.',
  },
  {
    code: 'pl',
    language: 'pl',
    name: 'Polska',
    prefix: 'PL: ',
    houses: words('Jaskółkowo|Bursztynek|Wrzosowisko|Świetlikowo|Żurawinka|Mgiełka|Brzozowy Gaj|Łódeczka'),
    channels: [
      words('Jeden|Wiadomości|Przyroda|Dzieci|Muzyka'),
      words('Sport|Stadion'),
      words('Kino|Seriale'),
    ],
    programmes: words(
      'Poranek|Krótkie wiadomości|Kuchnia na przystani|Warsztat|Wieczorna rozmowa|Pogoda i drogi|Bajki|Ostatni seans',
    ),
    about: 'Nowy odcinek z gośćmi, obrazami i opowieściami.',
  },
  {
    code: 'tr',
    language: 'tr',
    name: 'Türkiye',
    prefix: 'TR: ',
    houses: words('Kırlangıçlı|Zeytindalı|Ateşböceği|Nergisli|Yakamozlu|Martılı|Çınaraltı|İncirlik Sokak'),
    channels: [words('Bir|Haber|Belgesel|Çocuk|Müzik'), words('Spor|Stadyum'), words('Sinema|Dizi')],
    programmes: words(
      'Sabah Sohbeti|Kısa Haberler|Rıhtım Mutfağı|Atölye|Akşam Konuşması|Hava ve Yollar|Masal Saati|Gece Seansı',
    ),
    about: 'Konuklar, görüntüler ve hikâyelerle yeni bir bölüm.',
  },
  {
    code: 'ru',
    language: 'ru',
    name: 'Россия',
    prefix: 'RU: ',
    houses: words('Журавлинка|Берёзовый край|Облачко|Маячок|Скворечня|Рябинка|Листопадия|Лодочка'),
    channels: [words('Первый|Новости|Природа|Детский|Музыка'), words('Спорт|Арена'), words('Кино|Сериалы')],
    programmes: words(
      'Доброе утро|Коротко о главном|Кухня у причала|Мастерская|Вечерний разговор|Погода и дороги|Час сказки|Последний сеанс',
    ),
    about: 'Новый выпуск: гости, картины и истории.',
  },
  {
    code: 'gr',
    language: 'el',
    name: 'Ελλάδα',
    prefix: 'GR: ',
    houses: words('Χελιδονάκι|Θαλασσινό|Αμυγδαλιά|Φαναράκι|Βαρκούλα|Λυγαριά|Κοχύλι|Ανεμώνα'),
    channels: [words('Ένα|Ειδήσεις|Φύση|Παιδικά|Μουσική'), words('Σπορ|Στάδιο'), words('Σινεμά|Σειρές')],
    programmes: words(
      'Καλημέρα|Σύντομες ειδήσεις|Η κουζίνα του μόλου|Το εργαστήρι|Βραδινή κουβέντα|Καιρός και δρόμοι|Ώρα για παραμύθι|Τελευταία προβολή',
    ),
    about: 'Νέο επεισόδιο με καλεσμένους, εικόνες και ιστορίες.',
  },
  {
    code: 'ar',
    language: 'ar',
    name: 'العربية',
    prefix: 'AR: ',
    houses: words('سنونو|ياسمينة|فانوس البحر|قوس المطر|ندى الصباح|شراع|هدهد|زورق'),
    channels: [
      words('الأولى|الأخبار|الطبيعة|الأطفال|الموسيقى'),
      words('الرياضة|الملعب'),
      words('السينما|المسلسلات'),
    ],
    programmes: words(
      'صباح الميناء|موجز الأخبار|مطبخ الرصيف|الورشة|حديث المساء|الطقس والطرق|ساعة الحكاية|العرض الأخير',
    ),
    about: 'حلقة جديدة مع ضيوف وصور وحكايات.',
  },
  {
    code: 'jp',
    language: 'ja',
    name: '日本',
    prefix: 'JP: ',
    houses: words('つばめ橋|月見草|灯台守|風見鶏|山椒通り|雲海町|笹舟|石榴坂'),
    channels: [words('いち|ニュース|自然|こども|音楽'), words('スポーツ|スタジアム'), words('シネマ|ドラマ')],
    programmes: words('朝の桟橋|短いニュース|波止場の台所|工房|夜の対話|天気と道|おはなしの時間|最終上映'),
    about: 'ゲストと映像と物語でおくる新しい回。',
  },
  {
    code: 'cn',
    language: 'zh',
    name: '中国',
    prefix: 'CN: ',
    houses: words('萤火湾|山雀|云溪|石榴巷|风铃草|小灯塔|芦苇荡|纸船'),
    channels: [words('一台|新闻|自然|少儿|音乐'), words('体育|赛场'), words('影院|剧集')],
    programmes: words('早安码头|简明新闻|岸边厨房|工坊|夜谈|天气与道路|故事时间|末场电影'),
    about: '新的一集，有嘉宾、画面和故事。',
  },
];
