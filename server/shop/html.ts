/*
 * Reduces HTML to an allow list by means of sanitize-html; the patterns here decide which CSS
 * values may stay in a style attribute.
 */
import sanitize from 'sanitize-html'

/**
 * The unit is optional, so a bare line-height of 1.5 passes, while calc() does not.
 */
const length = /^-?\d+(\.\d+)?(px|em|rem|%)?$/
const color = /^(#[\da-f]{3,8}|rgba?\([\d\s.,%]+\)|[a-z]+)$/i
/**
 * Parentheses, colons and slashes are left out, so a value with url() does not match and its
 * declaration is dropped.
 */
const word = /^[\w\s,'"-]+$/

/** Text as the editor writes it: its formats, links and pictures, and nothing that runs. */
export const cleanHtml = (html: string) =>
  sanitize(html, {
    allowedTags: [...sanitize.defaults.allowedTags, 'img', 'del', 'ins'],
    allowedAttributes: {
      '*': ['style', 'dir'],
      a: ['href', 'target', 'rel'],
      img: ['src', 'alt', 'width', 'height'],
      li: ['data-list'],
    },
    allowedSchemes: ['http', 'https', 'mailto', 'tel'],
    allowedStyles: {
      '*': {
        'text-align': [word],
        direction: [word],
        'font-family': [word],
        'font-size': [length],
        'line-height': [length],
        'letter-spacing': [length],
        'margin-top': [length],
        'margin-bottom': [length],
        'margin-left': [length],
        color: [color],
        'background-color': [color],
        'text-decoration': [word],
      },
    },
  })
