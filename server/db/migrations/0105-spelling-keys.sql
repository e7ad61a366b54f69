-- Keyboards have no ü: people type "lv" to find "绿".
update dishes set pinyin = replace(pinyin, 'ü', 'v'), abbr = replace(abbr, 'ü', 'v');
