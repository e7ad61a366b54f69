/** Every answer of the server. Test `code === 0` first: then `data` has the call's own type, else it is a message. */
export type ApiReply<Data = unknown> = Success<Data> | Failure

export interface Success<Data> {
  code: 0
  data: Data
}

export interface Failure {
  /** 1 refused, -1 the session is no longer valid */
  code: 1 | -1
  data: string
  /** It is a question rather than a no: whoever means it sends the same once more. */
  asks?: true
  /** No answer came, and the phone says this by itself. */
  unanswered?: true
}

export interface PagedList<Row> {
  data: Row[]
  /** No page follows this one. */
  lastPage: boolean
  pageCount: number
  /** Counted from 1. */
  thisPage: number
  total: number
}
