/*
 * Builds the app's pictures as SVG text and collects them in one record, from file path to
 * drawing. Builders such as portrait, band and medal take the colours; where one takes extra
 * markup, that goes in last and so lies on top. Some drawings that serve under several names are
 * made once and shared. Everything is built while the module loads, so an error in one drawing
 * stops the import. Gradients are found by id within their own picture, which is why 'ground' can
 * recur from one to the next.
 */
import { tables } from './food/dishes.ts'
import { dishes, foodDefs, served } from './food/draw.ts'
import { hues, icon, shade, svg, type Hue } from './drawing.ts'

/**
 * Hue pairs have the light colour first, as outcome and shortcut read them, too; swapped, the
 * gradient of the bands would be turned round.
 */
const [blueLight, blue] = hues.blue

/** Two chopsticks make the V; the bowl carries them. Phones that cut icons to their own shape get it without corners. */
const logo = (size: number, corners = 44) =>
  svg(
    192,
    192,
    `${shade('ground', ['#8fa0ff', '#5468f0'])}<rect width="192" height="192" rx="${corners}" fill="url(#ground)"/>
    <path d="M56 34L92 112M136 34L100 112" stroke="#fff" stroke-width="13" stroke-linecap="round"/><circle cx="96" cy="62" r="14" fill="#ffb347"/>
    <path d="M36 100H156C156 136 132 158 96 158C60 158 36 136 36 100Z" fill="#fff"/><path d="M54 118C58 132 68 141 82 144" stroke="#c9d1ff" stroke-width="7" stroke-linecap="round" fill="none"/>`,
    size / 192,
  )

/**
 * Painted from back to front: ground, coat, neck, hair, face, then more. The face has to follow
 * the hair, whose shape reaches down to y 112 and would cover the forehead.
 */
const portrait = (ground: string, coat: string, more = '') =>
  svg(
    240,
    240,
    `<rect width="240" height="240" fill="${ground}"/><path d="M34 240C38 182 76 160 120 160C164 160 202 182 206 240Z" fill="${coat}"/><path d="M100 140H140V166Q120 186 100 166Z" fill="#f0c3a0"/>
    <path d="M74 96C68 40 172 40 166 96L160 112H80Z" fill="#4a3b3a"/><path d="M80 92C92 92 104 84 110 74C122 88 144 92 160 92C162 128 144 152 120 152C96 152 78 128 80 92Z" fill="#f8d4b6"/>${more}`,
  )
/**
 * Drawn in the 240 by 240 units of portrait, to be passed as its last argument. Moved up by 12,
 * its lower edge at 94 comes to 82: that hides the crown of the hair and the tip of the hairline
 * at 74, and leaves the face below free.
 */
const chefHat = `<g transform="translate(0 -12)"><path d="M78 82C44 78 50 34 82 40C90 14 150 14 158 40C190 34 196 78 162 82V94H78Z" fill="#fff"/><path d="M78 84H162" stroke="#d9dfee" stroke-width="5"/></g>`

/** Shown wherever a dish has no picture of its own. */
const emptyPlate = (more = '') =>
  svg(
    480,
    480,
    `<rect width="480" height="480" fill="#eef0f5"/><circle cx="214" cy="240" r="176" fill="#fff"/><circle cx="214" cy="240" r="120" fill="#f5f6fa" stroke="#e3e6ef" stroke-width="6"/>
    ${icon('bowl-steam-duotone', '#b9c0d4', 214, 236, 140)}<path d="M424 84L414 396M452 86L448 396" stroke="#cfd4e2" stroke-width="11" stroke-linecap="round"/>${more}`,
  )

/** A dining table from above. Its middle stays pale: the number of seats stands there. */
const diningTable = (chairs: string, top: string, edge: string, more = '') => {
  // Drawn at the top, centred on x 96, then turned about the table's centre. It lies between 64
  // and 90 from there and its far corners at about 93, so at no angle does the edge of the
  // picture, 96 away, cut it.
  const chair = (turn: number) =>
    `<rect x="72" y="6" width="48" height="26" rx="12" fill="${chairs}" transform="rotate(${turn} 96 96)"/>`
  // Six chairs stand 60 degrees apart. The radius of 58 and half the stroke of 5 make 60.5, which
  // leaves a gap of 3.5 to the chairs at 64; a larger table would slide over them, as it is
  // painted later.
  return svg(
    192,
    192,
    `${[0, 60, 120, 180, 240, 300].map(chair).join('')}<circle cx="96" cy="96" r="58" fill="${top}" stroke="${edge}" stroke-width="5"/>${more}`,
  )
}
/**
 * One drawing for two names in scenes, so that a free table looks the same under both.
 */
const freeTable = diningTable('#ccd3e6', '#f4f6fc', '#dbe0ef')

/** What came of a payment or a booking. */
const outcome = (name: string, hue: Hue) => {
  const [light, dark] = hues[hue]
  // These are x, y and radius. The centres lie just outside the halo of radius 118 around 160,
  // 140: the first is 116 to the left and 44 up, about 124 away.
  const dots = [
    [44, 96, 9],
    [70, 50, 6],
    [276, 84, 8],
    [250, 40, 6],
    [286, 212, 6],
    [36, 216, 7],
  ]
  // Odd indexes give orange and even ones the light hue, so reordering the dots recolours them.
  return svg(
    320,
    280,
    `${shade('ground', [light, dark])}<circle cx="160" cy="140" r="118" fill="${dark}" opacity=".1"/><circle cx="160" cy="140" r="88" fill="url(#ground)"/>${icon(name, '#fff', 160, 140, 104)}
    ${dots.map(([x, y, r], index) => `<circle cx="${x}" cy="${y}" r="${r}" fill="${index % 2 ? '#ffc46b' : light}"/>`).join('')}`,
  )
}

/**
 * No rectangle fills the ground here, unlike in emptyPlate. The chopsticks are painted after the
 * bowl, yet seem to stand in it, since both end at y 176, where its rim begins.
 */
const nothingHere = svg(
  480,
  360,
  `<ellipse cx="240" cy="300" rx="170" ry="20" fill="#e9ecf5"/><path d="M104 176H376C376 252 322 296 240 296C158 296 104 252 104 176Z" fill="#dfe4f3"/><path d="M104 176H376C376 190 372 202 368 214H112C108 202 104 190 104 176Z" fill="#cdd5ec"/>
  <path d="M186 140C170 118 202 108 186 84M240 134C224 108 256 98 240 70M294 140C278 118 310 108 294 84" stroke="#d5dbec" stroke-width="11" stroke-linecap="round" fill="none"/><path d="M338 60L300 176M372 76L322 176" stroke="#b4c0e6" stroke-width="10" stroke-linecap="round"/>
  <circle cx="76" cy="120" r="8" fill="#ffd9a6"/><circle cx="410" cy="200" r="10" fill="#dbe1ff"/>`,
)

/** White texts stand on these bands. */
const band = (width: number, height: number, more = '') =>
  svg(
    width,
    height,
    `${shade('ground', [blueLight, blue])}<rect width="${width}" height="${height}" fill="url(#ground)"/>
    <circle cx="${width * 0.88}" cy="${height * 0.1}" r="${height * 0.55}" fill="#fff" opacity=".08"/><circle cx="${width * 0.1}" cy="${height * 1.05}" r="${height * 0.5}" fill="#fff" opacity=".07"/>${more}`,
  )

/**
 * SVG applies transforms from right to left, so the dish is scaled first and moved second. That
 * keeps x and y in units of the surrounding picture: with 482, 206 and 0.86, the dish's own origin
 * lands exactly on 482, 206.
 */
const dish = (name: string, x: number, y: number, scale: number) => {
  // Each entry of tables has its menu in third place, keyed by dish name. Where several menus have
  // the dish, the first recipe found is taken.
  const recipe = tables.map(([, , menu]) => menu[name]).find(Boolean)
  // laidTable asks for its dishes on loading, so a name that no menu has fails at once instead of
  // leaving a gap on the table.
  if (!recipe) throw new Error(`There is no dish "${name}"`)
  return `<g transform="translate(${x} ${y}) scale(${scale})">${served(name, recipe)}</g>`
}

/**
 * foodDefs goes in once, ahead of all seven dishes. Their order is the order of painting: where
 * two overlap, the later one lies on top.
 */
const laidTable = svg(
  960,
  400,
  `${foodDefs}${shade('cloth', ['#fdebd2', '#f3c994'])}<rect width="960" height="400" fill="url(#cloth)"/>
  ${dish('songshu-guiyu', 482, 206, 0.86)}${dish('xiaolongbao', 172, 96, 0.62)}${dish('gongbao-jiding', 268, 334, 0.56)}${dish('qingchao-shishu', 34, 318, 0.6)}
  ${dish('baizhuo-xia', 772, 82, 0.6)}${dish('hongshao-rou', 704, 334, 0.5)}${dish('niurou-mian', 924, 290, 0.6)}`,
)

/**
 * The dashed lines come first so that the circles cover their ends, and the storefront last, over
 * the point 480, 160 where four of them meet. The path repeats the coordinates of the list:
 * whoever moves a circle must move its line as well. A size of 84 gives a circle of radius 52.08
 * and an icon of 60.48.
 */
const referral = svg(
  960,
  320,
  `${shade('ground', ['#ffc37a', '#f9786a'])}<rect width="960" height="320" fill="url(#ground)"/><g stroke="#fff" stroke-width="5" stroke-dasharray="2 15" stroke-linecap="round" opacity=".75"><path d="M480 160L262 84M480 160L238 236M480 160L706 78M480 160L732 232M262 84L96 150M732 232L878 150"/></g>
  ${(
    [
      ['user-fill', 262, 84, 84],
      ['gift-fill', 238, 236, 76],
      ['user-fill', 706, 78, 76],
      ['ticket-fill', 732, 232, 84],
      ['coins-fill', 96, 150, 62],
      ['user-fill', 878, 150, 62],
    ] as const
  )
    .map(
      ([name, x, y, size]) =>
        `<circle cx="${x}" cy="${y}" r="${size * 0.62}" fill="#fff"/>${icon(name, '#f58a5c', x, y, size * 0.72)}`,
    )
    .join('')}<circle cx="480" cy="160" r="92" fill="#fff"/>${icon('storefront-fill', '#f4664a', 480, 160, 112)}`,
)

/** The shortcuts to earn more, with their captions in the picture; set in Noto Sans CJK. */
const shortcut = (caption: string, name: string, hue: Hue) => {
  const [light, dark] = hues[hue]
  // The icon's name comes without its style: 'wallet' becomes 'wallet-fill'. The caption stays
  // text in the SVG, centred on 88, half the width, so whatever renders the picture needs the
  // font.
  return svg(
    176,
    208,
    `${shade('ground', [light, dark])}<rect width="176" height="208" rx="30" fill="${dark}" opacity=".12"/><circle cx="88" cy="80" r="50" fill="url(#ground)"/>${icon(`${name}-fill`, '#fff', 88, 80, 60)}
    <text x="88" y="178" text-anchor="middle" font-family="Noto Sans CJK SC" font-size="30" fill="#404756">${caption}</text>`,
  )
}

/**
 * The crown is tilted 24 degrees to the left about the centre of the picture; its dot is in the
 * same group and turns with it.
 */
const medal = (light: string, dark: string) =>
  svg(
    80,
    80,
    `${shade('metal', [light, dark])}<g transform="rotate(-24 40 40)"><path d="M10 58L6 22L26 36L40 12L54 36L74 22L70 58Q40 68 10 58Z" fill="url(#metal)" stroke="#fff" stroke-width="4" stroke-linejoin="round"/><circle cx="40" cy="46" r="6" fill="#fff" opacity=".8"/></g>`,
  )
const [gold, silver, copper] = [medal('#ffdf8e', '#f5b32f'), medal('#d9dcea', '#9ea3ba'), medal('#ffb08c', '#e86f3f')]

/**
 * Values are SVG text whatever the ending of the path says. The logo is drawn in 192 units and
 * scaled, so 72 gives a factor of 0.375 and 512 about 2.67. Those named whole pass 0 for the
 * corners and so fill their square.
 */
export const scenes: Record<string, string> = {
  'logo.png': logo(256),
  ...Object.fromEntries([72, 96, 144, 192, 512].map((size) => [`images/logo/${size}x${size}.png`, logo(size)])),
  ...Object.fromEntries([180, 512].map((size) => [`images/logo/whole-${size}.png`, logo(size, 0)])),

  'images/51_03.jpg': portrait('#dfe5ff', blue),
  'images/images/images/marketing_0_03.jpg': portrait('#ffe9cf', '#ff9d2e'),
  'images/dishes/icon.png': portrait('#e4f3ec', '#fff', chefHat),
  'icon/agent.svg': portrait('#dfe5ff', blue),

  'images/26_03.jpg': emptyPlate(),
  'icon/dishes1.svg': emptyPlate(),
  'images/images/back_dishes_03.jpg': emptyPlate(
    `<circle cx="360" cy="360" r="62" fill="#f4664a"/>${icon('arrow-u-up-left-bold', '#fff', 360, 360, 72)}`,
  ),
  'images/32_03.jpg': dishes['gongbao-jiding']!,
  'images/bai.jpg': dishes['mapo-doufu']!,
  'icon/fire.svg': svg(
    120,
    120,
    `<path d="M60 6C66 30 98 44 98 78C98 102 80 116 60 116C40 116 22 102 22 78C22 62 32 54 36 40C44 46 46 54 48 58C58 44 62 26 60 6Z" fill="#ff7a2e"/><path d="M62 50C66 64 82 72 82 90C82 104 72 112 60 112C48 112 38 104 38 90C38 80 46 74 50 68C54 72 54 76 56 78C62 70 64 60 62 50Z" fill="#ffc23d"/>`,
  ),

  'images/table/waiting.png': freeTable,
  'schedule/table_status_0.png': freeTable,
  'images/table/using.png': diningTable(blue, '#e6eaff', '#9dabff'),
  'images/table/loading.png': diningTable('#ffb65c', '#fff1dd', '#ffcf94'),

  'images/table/shoukuan_success.png': outcome('check-bold', 'green'),
  'schedule/successful.png': outcome('check-bold', 'green'),
  'member/fail.png': outcome('x-bold', 'red'),
  'images/empty.png': nothingHere,

  'images/swiper_03.jpg': laidTable,
  'images/pic_03.jpg': referral,
  'images/headerBackground.png': band(
    880,
    192,
    `${icon('rocket-launch-fill', '#fff', 440, 96, 104)}<path d="M250 96H350M286 128H346M530 96H630M534 128H594" stroke="#fff" stroke-width="8" stroke-linecap="round" opacity=".45"/>`,
  ),
  'dishes/bg.png': band(750, 300),
  'schedule/bhd.png': band(690, 260, icon('hand-coins-fill', '#ffffff44', 580, 140, 170)),
  'schedule/bicon.png': svg(
    96,
    96,
    `${shade('metal', ['#ffdc7c', '#f7ab2c'])}<circle cx="48" cy="48" r="43" fill="url(#metal)"/><circle cx="48" cy="48" r="33" fill="none" stroke="#fff" stroke-width="4" opacity=".7"/>${icon('currency-cny-bold', '#fff', 48, 49, 44)}`,
  ),
  'images/7_03.jpg': svg(
    320,
    24,
    `${shade('ground', ['#c8d1ff', blue])}<rect width="320" height="24" fill="#fff"/><rect y="6" width="320" height="12" rx="6" fill="url(#ground)"/>`,
  ),
  'images/61_03.jpg': svg(
    80,
    80,
    `<rect width="80" height="80" fill="#f8f8f8"/>${icon('hand-coins-duotone', '#ff9d2e', 40, 40, 66)}`,
  ),

  'images/rank/gold.png': gold,
  'images/rank/gold2x.png': gold,
  'images/rank/silver.png': silver,
  'images/rank/silver2x.png': silver,
  'images/rank/cupper.png': copper,
  'images/rank/cupper2x.png': copper,

  'images/member/operate1.png': shortcut('会员充值', 'wallet', 'orange'),
  'images/member/operate2.png': shortcut('推荐新菜', 'sparkle', 'red'),
  'images/member/operate3.png': shortcut('PK对决', 'boxing-glove', 'violet'),
  'images/member/operate4.png': shortcut('收徒带教', 'chalkboard-teacher', 'green'),
  'images/member/operate5.png': shortcut('推荐会员', 'user-plus', 'blue'),
}
