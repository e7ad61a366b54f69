/*
 * Checks the SQL in the code against the tables without running it. The compiler's checker finds
 * the tagged templates, textsOf and partsOf spell out the texts a query can take, and faultsAfter
 * prepares those in an in-memory database and compares the columns with the row type. The code is
 * read once on loading, so faultsAfter can be called again with another change to the tables.
 */
import { relative } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import ts from 'typescript'
import { expect, test } from 'vitest'
import { describeTables } from './tables.ts'

/** A query as it can read with its parts in place, and the templates that it is put together from. */
interface Text {
  text: string
  from: ts.Node[]
}

const { config } = ts.readConfigFile('tsconfig.json', ts.sys.readFile)
/**
 * Replaces the include of tsconfig.json. The paths count from the working directory, which must be
 * the root of the project.
 */
const include = ['server', 'tools', 'test']
const { fileNames, options } = ts.parseJsonConfigFileContent({ ...config, include }, ts.sys, '.')
const program = ts.createProgram(fileNames, options)
const checker = program.getTypeChecker()

function within<Node extends ts.Node>(node: ts.Node, isWanted: (node: ts.Node) => node is Node): Node[] {
  const found = isWanted(node) ? [node] : []
  // forEachChild stops at the first truthy result, and push returns a length: without void, later
  // children would be skipped.
  ts.forEachChild(node, (child) => void found.push(...within(child, isWanted)))
  return found
}
const everywhere = <Node extends ts.Node>(isWanted: (node: ts.Node) => node is Node) =>
  fileNames.flatMap((name) => within(program.getSourceFile(name)!, isWanted))
const calls = everywhere(ts.isCallExpression)

function placeOf(node: ts.Node, word = '') {
  const source = node.getSourceFile()
  const { line } = source.getLineAndCharacterOfPosition(node.getStart() + node.getText().indexOf(word))
  return `${relative('.', source.fileName)}:${line + 1}`
}

/** What is bound is a question mark. */
function textsOf(query: ts.TaggedTemplateExpression): Text[] {
  const { template } = query
  if (ts.isNoSubstitutionTemplateLiteral(template)) return [{ text: template.text, from: [query] }]
  // Multiplies out the choices: two places with 2 and 3 possible parts make 6 texts. A part for
  // which nothing is found leaves no text at all, which the first test reports.
  return template.templateSpans.reduce(
    (texts, { expression, literal }) => {
      const isPart = checker.getTypeAtLocation(expression).symbol?.name === 'Part'
      const parts = isPart ? partsOf(expression) : [{ text: '?', from: [] }]
      return texts.flatMap(({ text, from }) =>
        parts.map((part) => ({ text: text + part.text + literal.text, from: [...from, ...part.from] })),
      )
    },
    [{ text: template.head.text, from: [query] as ts.Node[] }],
  )
}

/** Whatever can stand for a part, found where it is written. */
function partsOf(node: ts.Node | undefined): Text[] {
  if (!node) return []
  if (ts.isTaggedTemplateExpression(node)) return textsOf(node)
  if (ts.isIdentifier(node)) return partsOf(checker.getSymbolAtLocation(node)!.valueDeclaration)
  if (ts.isVariableDeclaration(node) || ts.isPropertyAssignment(node)) return partsOf(node.initializer)
  if (ts.isParameter(node)) return [node.initializer, ...givenFor(node)].flatMap(partsOf)
  // The key isn't looked at: every property of the object counts as a possible part.
  if (ts.isElementAccessExpression(node)) return partsOf(node.expression)
  if (ts.isObjectLiteralExpression(node)) return node.properties.flatMap(partsOf)
  if (ts.isConditionalExpression(node)) return [node.whenTrue, node.whenFalse].flatMap(partsOf)
  // Has to come before the case for functions, since an arrow without a block has no return
  // statement to find.
  if (ts.isArrowFunction(node) && !ts.isBlock(node.body)) return partsOf(node.body)
  if (ts.isFunctionLike(node))
    return within(node, ts.isReturnStatement).flatMap(({ expression }) => partsOf(expression))
  if (ts.isCallExpression(node)) {
    const { declaration } = checker.getResolvedSignature(node)!
    // Of `reduce` and its like, what they are given tells.
    return partsOf(declaration!.getSourceFile().isDeclarationFile ? node.arguments[0] : declaration)
  }
  throw new Error(`${placeOf(node)}: write this part where it can be found`)
}

/** What a function is called with. */
function givenFor(parameter: ts.ParameterDeclaration) {
  const { parent } = parameter
  // The function is itself an argument, as with reduce: what follows it, there the start value,
  // stands for its parameters.
  if (ts.isCallExpression(parent.parent)) return parent.parent.arguments.slice(1)
  const name = (parent.name ?? (parent.parent as ts.VariableDeclaration).name).getText()
  // Names narrow the calls down, then the resolved declaration drops namesakes. An argument left
  // out is undefined, from which partsOf makes nothing.
  return calls
    .filter(({ expression }) => expression.getText() === name)
    .filter((call) => checker.getResolvedSignature(call)!.declaration === parent)
    .map((call) => call.arguments[parent.parameters.indexOf(parameter)])
}

/**
 * Parts are left out here, as they are checked within the queries that use them.
 */
const queries = everywhere(ts.isTaggedTemplateExpression)
  .filter(({ tag }) => !/\b(part|html)$/.test(tag.getText()))
  .map((query) => ({ query, texts: textsOf(query), row: query.typeArguments?.[0] }))

const text = checker.getStringType()
const number = checker.getNumberType()

/** What is reckoned, not taken from a column, has no type before it has a value. */
function isRight(field: ts.Symbol, type: string | null) {
  // Null is taken off first, so whether a column can be null isn't checked.
  const told = checker.getNonNullableType(checker.getTypeOfSymbol(field))
  const able = type ? [type === 'TEXT' ? text : number] : [text, number]
  return (told.isUnion() ? told.types : [told]).every((one) =>
    able.some((type) => checker.isTypeAssignableTo(one, type)),
  )
}

/** Each query that the database can't read, and each field of a row that it gives otherwise, by file and line. */
function faultsAfter(change = '') {
  const db = new DatabaseSync(':memory:')
  // describeTables leaves out the table migrations, so it is added here. The change comes last, on
  // the finished tables.
  db.exec(`${describeTables()}; create table migrations (name text); ${change}`)
  // Preparing a query needs the function to exist but doesn't run it, so a constant 0 will do.
  db.aggregate('totals', { varargs: true, start: 0, step: () => 0 })

  const faultsOf = ({ text, from }: Text, query: ts.Node, fields: ts.Symbol[]) => {
    try {
      const columns = db.prepare(text).columns()
      const types = new Map(columns.map(({ name, type }) => [name, type]))
      return fields.flatMap((field) => {
        // Undefined means that the column isn't selected, null that it is but has no declared
        // type.
        const type = types.get(field.name)
        if (type === undefined)
          return field.flags & ts.SymbolFlags.Optional ? [] : `${placeOf(query)} doesn't select ${field.name}`
        return isRight(field, type) ? [] : `${placeOf(query)} ${field.name} is ${type ?? 'a text or a number'}`
      })
    } catch (error) {
      const { message } = error as Error
      // The last word of the message tells whom to blame: 'no such column: router' gives router,
      // and the templates that contain it are named instead of the whole query.
      const [word] = /\w*$/.exec(message)!
      const named = from.filter((one) => one.getText().includes(word))
      return (named.length ? named : [query]).map((one) => `${placeOf(one, word)} ${message}`)
    }
  }
  const faults = queries.flatMap(({ query, texts, row }) => {
    const fields = row ? checker.getTypeAtLocation(row).getProperties() : []
    return texts.flatMap((text) => faultsOf(text, query, fields))
  })
  return [...new Set(faults)].sort()
}

test('the database can read every query, and gives what its row is said to have', () => {
  // A query without texts would pass the check below unseen.
  expect(queries.filter(({ texts }) => !texts.length).map(({ query }) => placeOf(query))).toEqual([])
  expect(faultsAfter()).toEqual([])
})

test('who renames a column or changes its type is told who reads it, in parts of queries, too', () => {
  const renamed = faultsAfter('alter table grants rename column router to page')
  expect(renamed.join('\n')).toMatch(/^server\/shop\/people\/access\.ts:\d+ no such column: router$/m)
  // SQLite can't change a column's type in place, so it is dropped and added anew.
  const changed = faultsAfter('alter table areas drop column name; alter table areas add column name integer')
  expect(changed.join('\n')).toMatch(/^server\/shop\/places\/\w+\.ts:\d+ name is INTEGER$/m)
})
