import { request } from './post.ts'

export const reqStallsListEmployee = request('stalls/index/')
export const reqCategoryList = request('dishes/category/')
export const reqDishesListAll = request('dishes/index/')
