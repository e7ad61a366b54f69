/** The menus that the first start puts into the two stores. Prices are yuan. */
export interface MenuItem {
  /**
   * Other seeds find dishes by this name, as the coupon guests' meal does with 五常米饭. If such a
   * dish were renamed here alone, the lookup would find no row and reading its id would throw.
   */
  name: string
  /**
   * Comes from the page a row stands on. No row overrides it, so a dish made at another station
   * still stays under its page's heading.
   */
  category: string
  /** 0 a dish of the kitchen, 1 a finished good */
  is_product: 0 | 1
  /** the station that makes or hands it out */
  station: string
  /** 0 其他, 1 热菜, 2 凉菜, 3 主食 */
  type: 0 | 1 | 2 | 3
  /**
   * The price of one unit, whatever the unit is: 6 for a single skewer of 炭烤羊肉串, 68 for one 斤 of
   * 清蒸鲈鱼.
   */
  selling_price: number
  /**
   * In these rows it is at most the selling price, and equal to it for a few cheap things such as
   * rice at 3 and 3.
   */
  vip_price: number
  /**
   * 份 unless the page or the row says otherwise.
   */
  unit: string
  /**
   * Set to 1 only together with the unit 斤, through byWeight, so that price and measure agree.
   */
  by_weight: 0 | 1
  /**
   * Counted in units, not in yuan: 炭烤羊肉串 has 5 at 6 yuan each, which makes 30 yuan for the
   * smallest order. The text of that dish names the same number, so change both together.
   */
  minimum: number
  content: string
  production_method: string
  /** empty when nobody has photographed it yet */
  photo: string
}

/**
 * Category, station and type are required because page has no default for them. All other fields
 * may be given here too when a whole page differs, as the drinks do with is_product and the
 * noodles with their unit.
 */
type Shared = Pick<MenuItem, 'category' | 'station' | 'type'> & Partial<MenuItem>
/**
 * Told apart by position alone. The two prices are both numbers, and method and content are both
 * strings, so a swapped pair still compiles and ends up in the wrong field. A dish without a
 * picture needs an empty string in the first place, not a missing entry.
 */
type Row = [
  picture: string,
  name: string,
  price: number,
  memberPrice: number,
  method: string,
  content: string,
  own?: Partial<MenuItem>,
]

/**
 * Later spreads win: first the defaults and the row's own values, then what the page shares, then
 * the row's last entry. 果木烤鸭 starts with the unit 份, gets the station 热菜 from its page, and its
 * own entry then turns these into 只 and 烧烤, while the category stays 招牌菜. An empty picture stays
 * an empty string instead of becoming a path to a file without a name.
 */
const page = (shared: Shared, rows: Row[]): MenuItem[] =>
  rows.map(([picture, name, selling_price, vip_price, production_method, content, own]) => ({
    is_product: 0,
    unit: '份',
    by_weight: 0,
    minimum: 1,
    name,
    selling_price,
    vip_price,
    production_method,
    content,
    photo: picture && `/app/static/dishes/${picture}.webp`,
    ...shared,
    ...own,
  }))

/**
 * The const assertion keeps by_weight at the literal type 1; widened to number it would no longer
 * fit the 0 | 1 of MenuItem.
 */
const byWeight = { by_weight: 1, unit: '斤' } as const

/**
 * Category and station are separate: soups and vegetables have pages of their own but are cooked
 * at 热菜, and tableware is handed out at 酒水. The seeded performance rules look up the restaurant's
 * stalls by the names 热菜, 凉菜, 海鲜 and 面点, so a station renamed here has to match there. The last
 * two pages are the only ones with finished goods.
 */
export const restaurantMenu: MenuItem[] = [
  ...page({ category: '招牌菜', station: '热菜', type: 1 }, [
    ['songshu-guiyu', '松鼠桂鱼', 138, 128, '熘', '鲜活桂鱼改花刀炸酥，淋热糖醋汁上桌。'],
    [
      'kaoya',
      '果木烤鸭',
      198,
      178,
      '烤',
      '果木明火现烤，皮脆肉嫩，配荷叶饼和甜面酱。',
      { station: '烧烤', unit: '只' },
    ],
    ['hongshao-rou', '砂锅红烧肉', 68, 62, '烧', '五花肉小火慢烧两小时，肥而不腻。'],
    ['shuizhu-yu', '水煮鱼', 88, 79, '煮', '草鱼现片现煮，热油激香，麻辣滚烫。'],
    ['maoxuewang', '毛血旺', 68, 62, '煮', '鸭血、毛肚、午餐肉同锅，红汤麻辣鲜香。'],
    ['gongbao-jiding', '宫保鸡丁', 42, 38, '炒', '鸡腿肉配酥花生，小荔枝口，微辣回甜。'],
    ['heijiao-niuliu', '铁板黑椒牛柳', 78, 70, '炒', '牛里脊配彩椒洋葱，上桌时滋滋作响。'],
  ]),
  ...page({ category: '凉菜', station: '凉菜', type: 2 }, [
    ['pai-huanggua', '蒜香拍黄瓜', 16, 14, '', '现拍现拌，脆爽开胃。'],
    ['fuqi-feipian', '夫妻肺片', 38, 35, '煮', '牛肉牛杂切薄片，红油花生碎拌匀。'],
    ['koushui-ji', '口水鸡', 36, 33, '煮', '三黄鸡冰镇切块，麻辣红油没过鸡肉。'],
    ['pidan-doufu', '皮蛋豆腐', 18, 16, '', '嫩豆腐配溏心皮蛋，淋生抽香油。'],
    ['liangban-muer', '凉拌木耳', 18, 16, '汆', '东北秋木耳，小米辣和陈醋拌制。'],
    ['laocu-huasheng', '老醋花生', 16, 14, '炸', '红皮花生炸酥，泡在陈醋汁里，下酒正好。'],
    ['suanni-bairou', '蒜泥白肉', 36, 33, '煮', '二刀肉切得薄可透光，蘸蒜泥红油。'],
    ['guihua-nuomiou', '桂花糯米藕', 26, 24, '煮', '莲藕灌糯米煮至软糯，浇桂花蜜。'],
    ['jiang-niurou', '酱牛肉', 48, 44, '炖', '牛腱子老汤酱制，放凉切片，筋肉分明。'],
  ]),
  ...page({ category: '热炒', station: '热菜', type: 1 }, [
    ['yuxiang-rousi', '鱼香肉丝', 36, 33, '炒', '肉丝配木耳笋丝，酸甜咸辣俱全。'],
    ['huiguo-rou', '回锅肉', 42, 38, '炒', '五花肉先煮后炒，蒜苗豆瓣酱提香。'],
    ['mapo-doufu', '麻婆豆腐', 26, 24, '烧', '嫩豆腐配牛肉末，麻辣烫口，最下饭。'],
    ['fanqie-chaodan', '番茄炒蛋', 22, 20, '炒', '熟透的番茄炒土鸡蛋，老少皆宜。'],
    ['tangcu-liji', '糖醋里脊', 46, 42, '熘', '里脊条外酥里嫩，裹一层亮糖醋汁。'],
    ['lazi-ji', '歌乐山辣子鸡', 52, 48, '炸', '鸡块炸得焦香，埋在干辣椒里慢慢找。'],
    ['xiaochao-niurou', '小炒黄牛肉', 58, 53, '炒', '黄牛肉配小米辣香菜，大火快炒。'],
    ['ziran-yangrou', '孜然羊肉', 62, 56, '炒', '羊腿肉切片爆炒，孜然辣椒面现撒。'],
    ['muxu-rou', '木须肉', 32, 29, '炒', '鸡蛋、木耳、黄瓜和肉片，清淡家常。'],
    ['nongjia-xiaochaorou', '农家小炒肉', 38, 35, '炒', '螺丝椒炒土猪肉，锅气十足。'],
    ['sanbei-ji', '三杯鸡', 48, 44, '焖', '米酒、酱油、麻油各一杯，九层塔起锅。'],
  ]),
  ...page({ category: '海鲜河鲜', station: '海鲜', type: 1 }, [
    ['qingzheng-luyu', '清蒸鲈鱼', 68, 62, '蒸', '活鲈鱼现称现杀，蒸八分钟，淋豉油。', byWeight],
    ['xiangla-xie', '香辣蟹', 98, 89, '炒', '肉蟹斩件过油，与干辣椒花椒同炒。', byWeight],
    ['baizhuo-xia', '白灼基围虾', 88, 80, '煮', '活虾白灼，原汁原味，配姜醋汁。', byWeight],
    ['suanrong-shanbei', '蒜蓉粉丝蒸扇贝', 12, 11, '蒸', '扇贝铺粉丝，金银蒜蓉蒸香。', { unit: '只', minimum: 4 }],
    ['youmen-daxia', '油焖大虾', 96, 88, '焖', '大虾开背煎出虾油，小火焖入味。'],
    ['lachao-huage', '辣炒花蛤', 38, 35, '炒', '花蛤吐净泥沙，葱姜辣椒爆炒。'],
    ['suancai-yu', '老坛酸菜鱼', 78, 70, '煮', '黑鱼片配老坛酸菜，酸辣汤可以喝。'],
    ['tieban-youyu', '铁板鱿鱼', 46, 42, '煎', '鲜鱿鱼切花，铁板上撒孜然辣椒。'],
  ]),
  ...page({ category: '时令素菜', station: '热菜', type: 1 }, [
    ['suanrong-xilanhua', '蒜蓉西兰花', 24, 22, '炒', '焯水后快炒，颜色碧绿，口感脆嫩。'],
    ['qingchao-shishu', '清炒时蔬', 22, 20, '炒', '当天最新鲜的青菜，品种见今日菜牌。'],
    ['disanxian', '地三鲜', 28, 26, '烧', '茄子、土豆、青椒过油后烧透。'],
    ['ganbian-sijidou', '干煸四季豆', 28, 26, '炒', '煸到起皱，配肉末和芽菜。'],
    ['suanla-tudousi', '酸辣土豆丝', 20, 18, '炒', '刀切土豆丝，陈醋干椒爆香。'],
    ['shousi-baocai', '手撕包菜', 22, 20, '炒', '高山包菜手撕，大火炒出焦边。'],
    ['xianggu-youcai', '香菇油菜', 26, 24, '烧', '油菜心围边，香菇烧得饱含汤汁。'],
    ['', '上汤豌豆尖', 32, 29, '煮', '春季新上，豌豆尖配皮蛋上汤。'],
    ['', '清炒芦笋百合', 36, 33, '炒', '芦笋尖配兰州百合，清甜爽口。'],
  ]),
  ...page({ category: '汤羹', station: '热菜', type: 0 }, [
    ['xihu-niurougeng', '西湖牛肉羹', 36, 33, '熬', '牛肉末、豆腐丁、蛋清，滑润鲜香。'],
    ['fanqie-danhuatang', '番茄蛋花汤', 18, 16, '煮', '番茄炒出汁再煮，蛋花轻薄。'],
    ['yumi-paigutang', '玉米排骨汤', 58, 53, '炖', '肋排配甜玉米胡萝卜，炖两小时。'],
    ['suanla-tang', '酸辣汤', 22, 20, '煮', '胡椒的辣，陈醋的酸，暖胃开胃。'],
  ]),
  ...page({ category: '烧烤', station: '烧烤', type: 1 }, [
    ['yangrou-chuan', '炭烤羊肉串', 6, 5, '烤', '内蒙古羊腿肉，肥瘦相间，五串起烤。', { unit: '串', minimum: 5 }],
    ['kao-jichi', '蜜汁烤鸡翅', 10, 9, '烤', '腌足一夜，刷蜜烤到焦亮。', { unit: '只', minimum: 2 }],
    ['kao-qiezi', '蒜蓉烤茄子', 22, 20, '烤', '整条长茄烤软，铺满蒜蓉和小米辣。', { unit: '个' }],
    ['kao-shenghao', '炭烤生蚝', 12, 11, '烤', '乳山生蚝每日到店，蒜蓉或原味。', { unit: '只', minimum: 6 }],
    ['kao-yangpai', '烤羊排', 128, 116, '烤', '整扇羊排先煮后烤，外焦里嫩。'],
  ]),
  ...page({ category: '主食点心', station: '面点', type: 3 }, [
    ['yangzhou-chaofan', '扬州炒饭', 26, 24, '炒', '虾仁、火腿、青豆、鸡蛋，粒粒分明。'],
    ['xiaolongbao', '鲜肉小笼包', 28, 26, '蒸', '现包现蒸，皮薄汤多，小心烫口。', { unit: '笼' }],
    ['shuijiao', '三鲜水饺', 32, 29, '煮', '猪肉、虾仁、韭菜馅，一份十五个。'],
    ['xiajiao', '水晶虾饺', 30, 27, '蒸', '整只虾仁，澄面皮晶莹透亮。', { unit: '笼' }],
    ['congyou-banmian', '葱油拌面', 18, 16, '煮', '小葱熬油，拌细面，简单却香。', { unit: '碗' }],
    ['dandan-mian', '担担面', 20, 18, '煮', '肉臊子、芽菜、芝麻酱和红油。', { unit: '碗' }],
    ['congyou-bing', '葱油饼', 16, 14, '煎', '手擀千层，煎得外酥里软。', { unit: '张' }],
    ['hongtang-ciba', '红糖糍粑', 22, 20, '炸', '糯米糍粑炸至金黄，淋红糖撒黄豆面。'],
    ['mifan', '五常米饭', 3, 3, '蒸', '五常大米，木桶蒸制。', { unit: '碗' }],
  ]),
  ...page({ category: '酒水饮料', station: '酒水', type: 0, is_product: 1 }, [
    ['suanmeitang', '自制酸梅汤', 28, 25, '熬', '乌梅、山楂、陈皮熬制，冰镇一扎。', { unit: '扎' }],
    ['chengzhi', '鲜榨橙汁', 48, 44, '', '六个鲜橙榨一扎，不加糖。', { unit: '扎' }],
    ['juhuacha', '菊花茶', 32, 29, '', '杭白菊配枸杞，可续水。', { unit: '壶' }],
    ['kele', '可乐', 6, 5, '', '冰镇，330 毫升。', { unit: '罐' }],
    ['liangcha', '凉茶', 7, 6, '', '吃辣时来一罐，310 毫升。', { unit: '罐' }],
    ['yezhi', '椰汁', 9, 8, '', '冷热皆宜，245 毫升。', { unit: '罐' }],
    ['suannai', '老酸奶', 10, 9, '', '玻璃瓶装，解辣。', { unit: '瓶' }],
    ['kuangquanshui', '矿泉水', 4, 4, '', '常温或冰镇，550 毫升。', { unit: '瓶' }],
    ['pijiu', '鲜啤酒', 12, 10, '', '冰镇，500 毫升。', { unit: '瓶' }],
    ['huangjiu', '五年陈黄酒', 58, 52, '', '可温热，配姜丝话梅，500 毫升。', { unit: '瓶' }],
    ['baijiu', '高粱白酒', 88, 79, '', '52 度，500 毫升。', { unit: '瓶' }],
    ['hongjiu', '干红葡萄酒', 168, 148, '', '果香柔和，配牛羊肉，750 毫升。', { unit: '瓶' }],
  ]),
  ...page({ category: '餐具纸巾', station: '酒水', type: 0, is_product: 1 }, [
    ['canju', '消毒餐具', 2, 2, '', '碗、碟、杯、勺、筷一套。', { unit: '套' }],
    ['zhijin', '纸巾', 2, 2, '', '一包。', { unit: '包' }],
    ['dabaohe', '打包盒', 2, 1, '', '可微波加热。', { unit: '个' }],
  ]),
]

/**
 * Some names and pictures also occur in the restaurant's menu with other prices: 担担面 costs 18 here
 * and 20 there. A lookup by name therefore needs the store as well. There is no station for
 * drinks, so 煮面 hands them out. The bowl is the unit of the whole first page, which is why its
 * rows carry no entry of their own.
 */
export const noodleBarMenu: MenuItem[] = [
  ...page({ category: '招牌面', station: '煮面', type: 3, unit: '碗' }, [
    ['niurou-mian', '红烧牛肉面', 32, 29, '煮', '牛腩炖到软烂，汤底用牛骨熬六小时。'],
    ['qingtang-mian', '清汤牛肉面', 28, 25, '煮', '一清二白三红四绿，面条现拉。'],
    ['xiaomian', '麻辣小面', 16, 14, '煮', '红油、花椒、花生碎，越拌越香。'],
    ['zhajiang-mian', '老北京炸酱面', 24, 22, '煮', '干黄酱小碗炸，配六样菜码。'],
    ['fanqie-jidanmian', '番茄鸡蛋面', 20, 18, '煮', '浓番茄汤，不辣，孩子爱吃。'],
    ['suancai-rousimian', '酸菜肉丝面', 22, 20, '煮', '自家泡的酸菜，开胃暖身。'],
    ['dandan-mian', '担担面', 18, 16, '煮', '肉臊子、芽菜、芝麻酱和红油。'],
    ['congyou-banmian', '葱油拌面', 15, 13, '煮', '小葱熬油，拌细面，简单却香。'],
    ['huntun', '鲜肉馄饨', 18, 16, '煮', '猪肉馅，紫菜虾皮汤，一碗十二个。'],
  ]),
  ...page({ category: '小菜', station: '凉菜', type: 2 }, [
    ['pai-huanggua', '蒜香拍黄瓜', 10, 9, '', '现拍现拌，脆爽开胃。'],
    ['liangban-muer', '凉拌木耳', 12, 11, '汆', '秋木耳配小米辣和陈醋。'],
    ['ludan', '卤蛋', 3, 3, '煮', '老卤泡一夜，入味到蛋黄。', { unit: '个' }],
  ]),
  ...page({ category: '饮料', station: '煮面', type: 0, is_product: 1 }, [
    ['suanmeitang', '酸梅汤', 6, 5, '熬', '自家熬制，冰镇一杯。', { unit: '杯' }],
    ['kele', '可乐', 5, 5, '', '冰镇，330 毫升。', { unit: '罐' }],
    ['pijiu', '鲜啤酒', 10, 9, '', '冰镇，500 毫升。', { unit: '瓶' }],
  ]),
]
