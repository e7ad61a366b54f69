/*
 * Runs cleanHtml on pairs of written and expected HTML: the first three keep their formatting, the
 * others lose scripts, handlers, foreign schemes, frames or styles that are not allowed.
 */
import { expect, test } from 'vitest'
import { cleanHtml } from './html.ts'

// The comparison is exact, so spelling counts too: the space after a style's colon goes, and a
// bare < becomes &lt;.
test.each([
  [
    '<p style="text-align: center">积分<strong>制度</strong></p>',
    '<p style="text-align:center">积分<strong>制度</strong></p>',
  ],
  [
    '<ol><li data-list="checked" style="margin-left:4em">一</li></ol>',
    '<ol><li data-list="checked" style="margin-left:4em">一</li></ol>',
  ],
  [
    '<span style="color:#0000ff;background-color:rgb(0, 255, 0)">x</span>',
    '<span style="color:#0000ff;background-color:rgb(0, 255, 0)">x</span>',
  ],
  ['<script>alert(1)</script><p onclick="alert(1)">x</p>', '<p>x</p>'],
  ['<img src="/pictures/a.png" onerror="alert(1)">', '<img src="/pictures/a.png" />'],
  ['<img src="javascript:alert(1)"><a href="javascript:alert(1)">x</a>', '<img /><a>x</a>'],
  ['<p style="position:fixed;color:red;background:url(//evil)">x</p>', '<p style="color:red">x</p>'],
  ['<iframe src="//evil"></iframe><style>*{display:none}</style>满5桌 < 6桌', '满5桌 &lt; 6桌'],
])('%s', (written, kept) => expect(cleanHtml(written)).toBe(kept))
