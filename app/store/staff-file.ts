import { reactive } from 'vue'

/** The nested records of a staff file, filled page by page. */
interface StaffFile {
  id: string
  education: object[]
  work: object[]
  family: object[]
  emergency: object[]
}

const emptyFile = (): StaffFile => ({ id: '', education: [], work: [], family: [], emergency: [] })

export function staffFileState() {
  const currentEdit = reactive(emptyFile())
  return {
    currentEdit,
    /** An empty list changes nothing. */
    setCurrentUserInfo({ type, info }: { type: Exclude<keyof StaffFile, 'id'>; info: object[] }) {
      if (info?.length) currentEdit[type] = info
    },
    /** A page that begins a staff file starts from an empty one, not from the last person's. */
    startStaffFile: (file: Partial<StaffFile> = {}) => void Object.assign(currentEdit, emptyFile(), file),
  }
}
