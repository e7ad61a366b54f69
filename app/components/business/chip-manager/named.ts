/** What the chips stand for; one that is still to be added has the id 0. */
export interface Named {
  id: number
  name: string
}
