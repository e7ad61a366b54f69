import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

/** Imports that a part of the house must not have, and why. */
const forbid = (...patterns) => ({ 'no-restricted-imports': ['error', { patterns }] })
const server = { group: ['**/server/**'], message: 'The app knows the server by its contract alone.' }
const zod = {
  regex: '^#contract/(?!codes|reply|rules)',
  allowTypeImports: true,
  message: 'The app takes only types, codes and rules from the contract, so that zod stays off the phone.',
}
const climbing = { regex: '^(\\.\\./){2,}', message: 'Write #app/… instead of climbing.' }
const request = {
  group: ['**/api/post.ts', '**/api/req.ts'],
  message: 'Only api/ sends requests: add a function there.',
}
const pages = { group: ['**/pages/**'], message: 'Pages are opened by their route, never imported.' }
const list = {
  group: ['**/pages.ts'],
  message: 'The list of all pages is for tools and tests: it stays off the phone.',
}

/** What the phone's own clock shows is another day in another time zone, and so is the midnight that texts are read as. */
const phoneClock = [
  'NewExpression[callee.name="Date"][arguments.length<2]',
  'CallExpression[callee.name="dayjs"][arguments.length=0]',
  'CallExpression[callee.object.name="dayjs"][callee.property.name="unix"]',
].map((selector) => ({ selector, message: "Days are the shop's: take shopTime() of utils/date.ts." }))

/** People keep their phones for years. */
const newerThanPhones = [
  'MemberExpression[property.name=/^(to(Sorted|Spliced|Reversed)|findLast(Index)?)$/]',
  'MemberExpression[object.name="AbortSignal"][property.name="timeout"]',
  // Patterns that look back
  'Literal[raw=/\\(\\?<[=!]/]',
  'TemplateElement[value.raw=/\\(\\?<[=!]/]',
].map((selector) => ({ selector, message: "Phones' browsers before 2023 don't know this." }))

/** Only what a form sends before it waits for anything keeps its number when it is sent again. */
const sentAtOnce = {
  create: ({ sourceCode, report }) => {
    const definitionOf = (name) => {
      const { references } = sourceCode.getScope(name)
      const { node } = references.find(({ identifier }) => identifier === name)?.resolved?.defs[0] ?? {}
      return node?.init ?? node
    }
    const isFunction = (node) => /Function/.test(node?.type)

    /** Goes through the work in the order in which things happen, and through what it calls in the same file. */
    function follow(node, work) {
      // What nobody waits for is no part of the work.
      if (!node || node.operator === 'void') return
      for (const key of sourceCode.visitorKeys[node.type]) for (const part of [node[key]].flat()) follow(part, work)
      if (node.type === 'AwaitExpression') work.waited = true
      if (node.type !== 'CallExpression' || node.callee.type !== 'Identifier') return
      const called = definitionOf(node.callee)
      if (work.waited && /^req[A-Z]/.test(node.callee.name))
        report({
          node,
          message: 'Await by the option `ask` of useSave: else a request sent again may be carried out twice.',
        })
      else if (isFunction(called) && !work.seen.has(called)) follow(called, { ...work, seen: work.seen.add(called) })
    }
    return {
      'CallExpression[callee.name=/^(useSave|useAction|payOnce)$/]'({ arguments: [given] }) {
        const work = given.type === 'Identifier' ? definitionOf(given) : given
        if (isFunction(work)) follow(work, { waited: false, seen: new Set([work]) })
      },
    }
  },
}

/** By the time of an answer, whoever asked may be elsewhere. */
const moves = 'CallExpression[callee.name=/^(push|redirect|switchTab|back|reopen|returnTo|showList)$/]'
const led = ':not(CallExpression[callee.name="lead"] *)'
const ledAstray = [':function[async=true]', 'Property[key.name=/^(done|success)$/]'].map((late) => ({
  selector: `${late} ${moves}${led}`,
  message: 'Who has left is led nowhere: lead on by `next` of useSave, or by `lead` from setOut().',
}))

/** Who taps sees that it was felt, also where the answer takes its time. */
const unseen = {
  selector: 'VariableDeclarator[init.callee.name="useSave"] > ObjectPattern[properties.length=1]',
  message: 'Draw `saving`, or take useAction, which draws the loading mark.',
}

/** What isn't there has a reason, and people want to know what to do. */
const unexplained = ['Literal[value=/没有找到(?!“)/]', 'TemplateElement[value.raw=/没有找到(?!“)/]'].map(
  (selector) => ({
    selector,
    message: 'Say what became of it: refuseGone() and refuseChoice() of shop/refusal.ts.',
  }),
)

/** Whoever looks for a page reads the first lines: `npm run pages`. */
const begins = {
  create: ({ sourceCode: { text }, report }) => ({
    Program(node) {
      if (!text.startsWith('<!-- '))
        report({ node, message: 'Begin with a line that says what this page is: <!-- … -->' })
      if (text.startsWith('<!-- Fixed screen') && text.includes("'#app/api/"))
        report({ node, message: 'This page asks the shop: its first line calls it a fixed screen no more.' })
    },
  }),
}

/** The shop's areas, each above those it may ask. Who is below hears nothing of who is above, but by listeners. */
const floors = [
  ['people', 'menu', 'printers'],
  ['orders'],
  ['members'],
  ['payments'],
  ['dining'],
  ['authorizations', 'places', 'marketing'],
  ['figures'],
  ['pay'],
  ['contests', 'mentors', 'points', 'handbook', 'partners'],
  ['books'],
]
/** Everybody asks managers; what they asked for happens above them. */
const asking = 'authorizations/asking.ts'
const above = (floor) => ({
  regex: `^\\.\\./(?!${asking})(${floors
    .slice(floor + 1)
    .flat()
    .join('|')})/`,
  message: 'This area stands below that one: listen to it, or move what both need down.',
})

export default ts.config(
  { ignores: ['build/', 'data/', 'backup/', 'app/public/'] },
  ...ts.configs.recommended,
  ...vue.configs['flat/essential'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
  },
  {
    rules: {
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      '@typescript-eslint/no-unused-expressions': ['error', { allowTaggedTemplates: true }],
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'with-single-extends' }],
      // The kit's components carry the app's prefix, pages the name of their route.
      'vue/multi-word-component-names': 'off',
      'max-lines': ['error', { max: 300 }],
      // The formatter leaves comments as they are: no more than a word stands beyond its width.
      'max-len': ['error', { code: 10_000, comments: 125 }],
    },
  },
  // Lists, not code.
  { files: ['app/pages.ts', 'server/db/seed/menu.ts', 'tools/pictures/**'], rules: { 'max-lines': 'off' } },
  {
    files: ['contract/**'],
    rules: forbid({ regex: '^(?!zod$|\\./)', message: 'The contract imports nothing but zod.' }),
  },
  {
    files: ['contract/{codes,reply}.ts'],
    rules: forbid({ regex: '^(?!\\./codes/)', message: 'The phone loads this file: it imports codes at most.' }),
  },
  {
    files: ['contract/codes/**'],
    rules: forbid({ regex: '^(?!\\./)', message: 'The phone loads this file: it imports codes at most.' }),
  },
  {
    files: ['contract/rules/**'],
    rules: forbid({ regex: '^(?!\\./|\\.\\./codes)', message: 'The phone loads this file: it imports codes at most.' }),
  },
  { files: ['app/**'], rules: forbid(server, zod, climbing, list) },
  { files: ['app/{components,composables}/**'], rules: forbid(server, zod, climbing, request, pages, list) },
  { files: ['app/pages/**'], rules: forbid(server, zod, climbing, request, list) },
  {
    files: ['app/**'],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-syntax': ['error', ...phoneClock, ...newerThanPhones],
      'vue/no-restricted-syntax': ['error', ...phoneClock, ...newerThanPhones],
    },
  },
  {
    files: ['app/{pages,components}/**'],
    ignores: ['**/*.test.ts'],
    plugins: { saving: { rules: { 'sent-at-once': sentAtOnce } } },
    rules: {
      'no-restricted-syntax': ['error', ...phoneClock, ...newerThanPhones, ...ledAstray, unseen],
      'saving/sent-at-once': 'error',
    },
  },
  {
    files: ['app/pages/**/*.vue'],
    ignores: ['**/parts/**'],
    plugins: { pages: { rules: { begins } } },
    rules: { 'pages/begins': 'error' },
  },
  {
    files: ['server/**'],
    rules: {
      ...forbid({ group: ['**/app/**', '#app/**'], message: 'The server knows the app by the contract alone.' }),
      'no-restricted-syntax': ['error', ...unexplained],
    },
  },
  ...floors
    .slice(0, -1)
    .flatMap((areas, floor) =>
      areas.map((area) => ({ files: [`server/shop/${area}/**`], rules: forbid(above(floor)) })),
    ),
  { files: [`server/shop/${asking}`], rules: forbid(above(0)) },
)
